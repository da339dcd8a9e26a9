import { z } from 'zod'
import { mesAnterior } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { faturavelEmDaCompetencia } from '@/faturamento/contratos/calendarioDeFaturamento'
import { lerServicosFiscais } from '@/faturamento/fiscal/lerServicosFiscais'
import { servicoFiscalDoContrato } from '@/faturamento/fiscal/servicoFiscalDoContrato'
import type { Contrato } from '@/faturamento/tipos'
import { contratoVigenteNaCompetencia } from '@/financeiro/margens/mesDoContrato'
import { type CategoriaFinanceira, planoDeContasEfetivo } from '@/financeiro/plano/planoDeContas'
import { vinculoValeEm } from '../../convidar/vinculo'
import { ehContadorAdmitido } from '../../direitos'
import { conferirEmpresa, funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { type AcessoDoContador, VINCULOS } from '../../tipos'
import { empresaPadrao } from '../../trava/servidor/registrosDaCentral'
import { umId } from '../../valores/servidor/lotes'
import type { OpcoesDaEmpresa } from '../opcoes'

const soONome = ({ id, nome }: { id: string; nome: string }) => ({ id, nome })

const faturaNoMes = (contrato: Contrato, mes: string) =>
  contrato.status === 'Ativo' && contratoVigenteNaCompetencia(contrato, mes)

const faturaNoDia = (contrato: Contrato, dia: string) =>
  [mesAnterior(dia.slice(0, 7)), dia.slice(0, 7)].some(
    mes =>
      faturaNoMes(contrato, mes) &&
      faturavelEmDaCompetencia(mes, contrato.calendarioFaturamento ?? {}).faturavelEm === dia,
  )

export default funcaoDaCentral({
  entrada: z.object({ empresaId: umId }),
  quem: ehContadorAdmitido,
  soLe: true,
  async executar({ empresaId }, contexto): Promise<OpcoesDaEmpresa> {
    await conferirEmpresa(contexto, empresaId)
    const { banco, ator } = contexto
    const raiz = `orgs/${ator.orgId}`
    const [todos, clientes, vinculos, dp, fiscal, padrao] = await Promise.all([
      banco.buscar<Contrato>(`${raiz}/contratos`),
      banco.buscar<{ id: string; nome: string }>(`${raiz}/clientes`),
      banco.buscar<AcessoDoContador>(`${raiz}/${VINCULOS}`),
      banco.ler<{ categoriasFinanceiras?: CategoriaFinanceira[] }>(`${raiz}/config/dp`),
      banco.ler(`${raiz}/config/servicos_fiscais`).then(lerServicosFiscais),
      empresaPadrao(banco, ator.orgId),
    ])
    const contratos = todos.filter(contrato => (contrato.empresaId || padrao) === empresaId)
    const nomeDoCliente = new Map(clientes.map(({ id, nome }) => [id, nome]))
    const servicosDo = (contrato: Contrato) =>
      [null, ...(contrato.enderecos ?? []).map(({ postoId }) => postoId)].flatMap(
        postoId => servicoFiscalDoContrato(contrato, fiscal, postoId) ?? [],
      )
    const dia = hoje()
    const deHoje = new Set(contratos.filter(contrato => faturaNoDia(contrato, dia)).flatMap(servicosDo))
    return {
      contratos: contratos.map(contrato => ({
        id: contrato.id,
        nome: contrato.numero || contrato.id,
        cliente: nomeDoCliente.get(contrato.clienteId) ?? '',
        ativo: contrato.status === 'Ativo',
        servicoId: servicosDo(contrato)[0]?.id ?? null,
        faturaNoMes: faturaNoMes(contrato, dia.slice(0, 7)),
      })),
      servicos: fiscal.servicos.map(soONome),
      categorias: planoDeContasEfetivo(dp?.categoriasFinanceiras).map(soONome),
      aConfirmarHoje: [...deHoje].filter(({ aConfirmar }) => aConfirmar).map(({ nome }) => nome),
      centralOrfa: !vinculos.some(um => um.perfil === 'responsavel' && vinculoValeEm(um, Date.now())),
    }
  },
})
