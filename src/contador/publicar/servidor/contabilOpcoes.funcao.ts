/*
 * Gives an admitted accountant the choices for one company: its contracts, services and account
 * categories, along with what is still to be confirmed on today's notes. The company is loaded
 * first, then the organisation's data is read in parallel, and the contracts are narrowed to the
 * company before anything is derived from them. Services and categories leave as id and name;
 * contracts leave with a few derived fields.
 */
import { z } from 'zod'
import type { Cliente } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { umId } from '@/data/servidor/umId'
import { contratosAteOEncerramento, type EncerramentoDeContrato } from '@/faturamento/contratos/contratoSituacao'
import { lerServicosFiscais } from '@/faturamento/fiscal/lerServicosFiscais'
import { servicoFiscalDoContrato } from '@/faturamento/fiscal/servicoFiscalDoContrato'
import type { Contrato } from '@/faturamento/tipos'
import { type CategoriaFinanceira, planoDeContasEfetivo } from '@/financeiro/plano/planoDeContas'
import { responsaveisDaEmpresa } from '../../convidar/servidor/responsaveisDaEmpresa'
import { ehContadorAdmitido } from '../../direitos'
import { lerEmpresa } from '../../servidor/empresaDaCentral'
import { funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { empresaPadrao } from '../../trava/servidor/registrosDaCentral'
import type { OpcoesDaEmpresa } from '../opcoes'
import { faturaNoMes, oQueParaNota } from './oQueParaNota'

const soONome = ({ id, nome }: { id: string; nome: string }) => ({ id, nome })

export default funcaoDaCentral({
  entrada: z.object({ empresaId: umId }),
  quem: ehContadorAdmitido,
  async executar({ empresaId }, contexto): Promise<OpcoesDaEmpresa> {
    // Awaited on its own, so a failure here ends the call before any of the reads below start.
    const empresa = await lerEmpresa(contexto, empresaId)
    const { banco, ator } = contexto
    const raiz = `orgs/${ator.orgId}`
    const [todos, encerramentos, clientes, responsaveis, dp, fiscal, padrao] = await Promise.all([
      banco.buscar<Contrato>(`${raiz}/contratos`),
      banco.buscar<EncerramentoDeContrato>(`${raiz}/contratos_encerramentos`),
      banco.buscar<Cliente>(`${raiz}/clientes`).then(mapaPorId),
      responsaveisDaEmpresa(banco, ator.orgId, empresaId),
      banco.ler<{ categoriasFinanceiras?: CategoriaFinanceira[] }>(`${raiz}/config/dp`),
      banco.ler(`${raiz}/config/servicos_fiscais`).then(lerServicosFiscais),
      empresaPadrao(banco, ator.orgId),
    ])
    // A contract without empresaId counts as the default company's, so it is listed only when that
    // company is the one asked for.
    const contratos = contratosAteOEncerramento(
      todos.filter(contrato => (contrato.empresaId || padrao) === empresaId),
      encerramentos,
    )
    // Looks first without a posto and then through each address. Places with no service drop out,
    // and the caller takes the first result, so one found without a posto wins.
    const servicosDo = (contrato: Contrato) =>
      [null, ...(contrato.enderecos ?? []).map(({ postoId }) => postoId)].flatMap(
        postoId => servicoFiscalDoContrato(contrato, fiscal, postoId) ?? [],
      )
    // Read once, so the month flag and the list of confirmations speak of the same day even if the
    // call crosses midnight.
    const dia = hoje()
    return {
      contratos: contratos.map(contrato => ({
        id: contrato.id,
        nome: contrato.numero || contrato.id,
        cliente: clientes.get(contrato.clienteId)?.nome ?? '',
        ativo: contrato.status === 'Ativo',
        servicoId: servicosDo(contrato)[0]?.id ?? null,
        faturaNoMes: faturaNoMes(contrato, dia.slice(0, 7)),
      })),
      servicos: fiscal.servicos.map(soONome),
      categorias: planoDeContasEfetivo(dp?.categoriasFinanceiras).map(soONome),
      aConfirmarHoje: await oQueParaNota(banco, ator.orgId, { empresa, contratos, clientes, config: fiscal }, dia),
      centralOrfa: !responsaveis.length,
      responsaveis,
    }
  },
})
