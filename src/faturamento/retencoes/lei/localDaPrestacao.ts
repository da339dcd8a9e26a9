import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import type { Cliente } from '@/cadastro/tipos'
import { ehMes, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { naData, todosNaData, tudoOQueValeu } from '@/data/passado/passado'
import type { Posto } from '@/escalas/tipos'
import { municipioDaPrestacao } from '../../fiscal/municipioDaPrestacao'
import { issDoItem } from '../../fiscal/municipios'
import { servicoFiscalDoContrato } from '../../fiscal/servicoFiscalDoContrato'
import type { ServicosFiscais } from '../../fiscal/tipos'
import { osQueJaHavia } from '../../medir/montarMedicao'
import type { Contrato, Fatura } from '../../tipos'

/** Sem posto na nota, serve qualquer um do cliente, desde que fiquem todos na mesma cidade. */
export function postoDaPrestacao(
  postoIds: readonly string[],
  postos: readonly Posto[],
  clienteId?: string | null,
  contrato?: Contrato | null,
): Posto | null {
  if (postoIds.length === 1) return postos.find(({ id }) => id === postoIds[0]) ?? null
  if (postoIds.length || !clienteId) return null
  // A cidade que o contrato diz vale mais que a do posto de outro contrato.
  const soDele = contrato?.enderecos?.some(({ cidade }) => cidade?.trim())
  const doCliente = postos.filter(
    posto =>
      (posto.clienteId === clienteId || (!!contrato && posto.contratoId === contrato.id)) &&
      postoAtivo(posto) &&
      posto.municipio?.trim() &&
      !(soDele && posto.contratoId && posto.contratoId !== contrato?.id),
  )
  const cidades = new Set(
    doCliente.map(({ municipio, uf }) => `${municipio?.trim()}/${uf?.trim() ?? ''}`.toLowerCase()),
  )
  return cidades.size === 1 ? doCliente[0]! : null
}

function noMes(
  postos: readonly Posto[],
  competencia: Mes | undefined,
  era: (noDia: Posto) => boolean,
): readonly Posto[] {
  if (!ehMes(competencia)) return postos.filter(era)
  const dias = [`${competencia}-01`, ultimoDiaDoMes(competencia)]
  const doMes = postos.filter(posto => dias.some(dia => era(naData(posto, dia))))
  return osQueJaHavia(doMes.length ? doMes : postos.filter(era), competencia)
}

/** Renovado com outro contrato, o posto passa a ser do novo, e o mês de antes ainda se cobra pelo que acabou. */
export function postosDoContratoNoMes(
  postos: readonly Posto[],
  contratoId: string | undefined,
  competencia: Mes | undefined,
): readonly Posto[] {
  if (!contratoId) return []
  const doMes = noMes(postos, competencia, noDia => noDia.contratoId === contratoId)
  return doMes.length ? doMes : postos.filter(posto => tudoOQueValeu(posto, 'contratoId').includes(contratoId))
}

/** Dizem a cidade os que estavam abertos no mês que se cobra e, do contrato que já acabou, os que fecharam com ele. */
export function queDizemACidade(postos: readonly Posto[], competencia?: Mes): readonly Posto[] {
  const abertos = noMes(postos, competencia, postoAtivo)
  return abertos.length ? abertos : postos
}

/** O posto que se mudou depois deve o imposto do mês à cidade em que então ficava. */
export const comoEramNoMes = (postos: readonly Posto[], competencia: Mes | undefined): readonly Posto[] =>
  ehMes(competencia) ? todosNaData(postos, ultimoDiaDoMes(competencia)) : postos

/** A fatura do mês de um contrato não diz o posto: `posto` é o único que pode ser, e `postos`, os que ela cobra. */
export function postosDaFatura(
  { postoId, contratoId, clienteId, competencia }: Pick<Fatura, 'postoId' | 'contratoId' | 'clienteId' | 'competencia'>,
  deHoje: readonly Posto[],
  contrato: Contrato | null,
): { posto: Posto | null; postos: readonly Posto[] } {
  const todos = comoEramNoMes(deHoje, competencia)
  const dela = postoId
    ? todos.filter(({ id }) => id === postoId)
    : postosDoContratoNoMes(todos, contratoId, competencia)
  const ids = postoId ? [postoId] : dela.map(({ id }) => id)
  return { posto: postoDaPrestacao(ids, todos, clienteId, contrato), postos: queDizemACidade(dela, competencia) }
}

export function issDoLocalDaPrestacao(
  linha: { contratoId?: string; postoId?: string; clienteId?: string },
  dados: {
    config: ServicosFiscais | null
    contratos: readonly Contrato[]
    postos: readonly Posto[]
    clientes: readonly Cliente[]
  },
): { ibge: string; nome: string; issPct: number | null } | null {
  const { config } = dados
  if (!config) return null
  const contrato = dados.contratos.find(({ id }) => id === linha.contratoId)
  const clienteId = linha.clienteId || contrato?.clienteId
  const posto = postoDaPrestacao(linha.postoId ? [linha.postoId] : [], dados.postos, clienteId, contrato)
  const servico = servicoFiscalDoContrato(contrato, config, posto?.id)
  if (!servico) return null
  const cliente = dados.clientes.find(({ id }) => id === clienteId)
  const postos = queDizemACidade(postosDoContratoNoMes(dados.postos, contrato?.id, undefined))
  const { municipio } = municipioDaPrestacao({ servico, posto, postos, contrato, cliente, config })
  return (
    municipio && {
      ibge: municipio.ibge,
      nome: municipio.nome,
      issPct: issDoItem(municipio, servico.itemLc116),
    }
  )
}
