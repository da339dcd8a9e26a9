import type { Filtro } from '@nuvem/comum/consulta'
import { lerComLinhas } from '@nuvem/servidor/linhas'
import { avosDoDecimo } from '@/afastamentos/decimo/avos'
import { DECIMO_COM_LINHAS, type DecimoFechado, parcelasFechadas } from '@/afastamentos/decimo/decimoFechado'
import { contaNoMes, dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { limparDocumento } from '@/data/texto/documento'
import { noContratoDoMes } from '@/folha/contrato/noContratoDoMes'
import { ambienteDoEsocial, type ConfigDoEsocial } from '../../ambiente'
import { bloqueioDaConvivencia } from '../../empregador/convivencia'
import { idsDoEmpregador } from '../../empregador/mesmoEmpregador'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { vaiNoPeriodo } from '../demonstrativos'
import { ehAnual, mesDoPeriodo } from '../periodo'
import type { Periodo } from './lerPeriodo'

export interface OutroEstabelecimento extends Periodo {
  /** Este período dele sai por aqui, e não por outro sistema. */
  mandaDaqui: boolean
}

/** Os outros do mesmo CNPJ que o fechamento também fecha. Fora da produção, só os que estão no mesmo ambiente. */
export async function outrosEstabelecimentos(periodo: Periodo): Promise<OutroEstabelecimento[]> {
  const { banco, orgId, empresa, ambiente, perApur } = periodo
  const empresas = await banco.buscar<Empresa>(`orgs/${orgId}/empresas`)
  const ids = idsDoEmpregador(empresas, empresa.id)
  const outros: OutroEstabelecimento[] = []
  for (const outra of empresas) {
    if (!ids.includes(outra.id) || limparDocumento(outra.cnpj) === limparDocumento(empresa.cnpj)) continue
    const config = await banco.ler<ConfigDoEsocial>(`orgs/${orgId}/${COLECOES_DO_ESOCIAL.config}/${outra.id}`)
    const noMesmoAmbiente = ambienteDoEsocial(config) === ambiente
    const envio = { ambiente, esocialDaEmpresa: outra.esocial, codigo: 'S-1299', competencia: perApur }
    if (noMesmoAmbiente || ambiente === 'producao')
      outros.push({ ...periodo, empresa: outra, mandaDaqui: noMesmoAmbiente && !bloqueioDaConvivencia(envio) })
  }
  return outros
}

/** O 13º não se fecha sem ninguém: de quem não tem avo, ou já o recebeu de outra empresa, não há o que esperar. */
async function quemTemDecimoAReceber({ banco, orgId, empresa, perApur }: Periodo) {
  const ano = Number(perApur)
  const filtros: Filtro[] = [['ano', '==', ano]]
  const doAno = await banco.buscar<DecimoFechado>(`orgs/${orgId}/${DECIMO_COM_LINHAS.colecao}`, { filtros })
  const pagosPorOutra = new Set<string>()
  for (const { id } of parcelasFechadas(doAno, ano, 'anual').filter(({ empresaId }) => empresaId !== empresa.id))
    for (const { funcionarioId } of (await lerComLinhas(banco, orgId, DECIMO_COM_LINHAS, id))?.linhas ?? [])
      pagosPorOutra.add(funcionarioId)
  return (ficha: Funcionario) =>
    !pagosPorOutra.has(ficha.id) &&
    avosDoDecimo({ ano, admissao: ficha.admissao, desligamento: dataDaSaida(ficha) }).avos > 0
}

/** Se alguém do estabelecimento devia estar na folha do período. */
export async function temEmpregados(periodo: Periodo): Promise<boolean> {
  const { banco, orgId, empresa, perApur } = periodo
  const mes = mesDoPeriodo(perApur)
  const recebe = ehAnual(perApur) ? await quemTemDecimoAReceber(periodo) : () => true
  return (await banco.buscar<Funcionario>(`orgs/${orgId}/funcionarios`)).some(ficha => {
    const deEntao = noContratoDoMes(ficha, mes)
    return (
      deEntao.empresaId === empresa.id &&
      contaNoMes(deEntao, mes, hoje()) &&
      vaiNoPeriodo(ficha, perApur).vai &&
      recebe(deEntao)
    )
  })
}
