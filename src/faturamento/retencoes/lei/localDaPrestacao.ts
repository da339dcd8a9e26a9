import type { Cliente } from '@/cadastro/tipos'
import { ehMes, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { naData } from '@/data/passado/passado'
import { postoAtivo } from '@/escalas/jornada/situacaoDoPosto'
import type { Posto } from '@/escalas/tipos'
import { municipioDaPrestacao } from '../../fiscal/municipioDaPrestacao'
import { issDoItem } from '../../fiscal/municipios'
import { servicoFiscalDoContrato } from '../../fiscal/servicoFiscalDoContrato'
import type { ServicosFiscais } from '../../fiscal/tipos'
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

/** Dizem a cidade os que estavam abertos no mês que se cobra e, do contrato que já acabou, os que fecharam com ele. */
export function queDizemACidade(postos: readonly Posto[], competencia?: Mes): readonly Posto[] {
  const dias = ehMes(competencia) ? [`${competencia}-01`, ultimoDiaDoMes(competencia)] : []
  const abertos = postos.filter(posto =>
    dias.length ? dias.some(dia => postoAtivo(naData(posto, dia))) : postoAtivo(posto),
  )
  return abertos.length ? abertos : postos
}

/** A fatura do mês de um contrato não diz o posto: `posto` é o único que pode ser, e `postos`, os que ela cobra. */
export function postosDaFatura(
  { postoId, contratoId, clienteId, competencia }: Pick<Fatura, 'postoId' | 'contratoId' | 'clienteId' | 'competencia'>,
  todos: readonly Posto[],
  contrato: Contrato | null,
): { posto: Posto | null; postos: readonly Posto[] } {
  const dela = todos.filter(posto => (postoId ? posto.id === postoId : !!contratoId && posto.contratoId === contratoId))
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
  const postos = queDizemACidade(dados.postos.filter(um => !!contrato && um.contratoId === contrato.id))
  const { municipio } = municipioDaPrestacao({ servico, posto, postos, contrato, cliente, config })
  return (
    municipio && {
      ibge: municipio.ibge,
      nome: municipio.nome,
      issPct: issDoItem(municipio, servico.itemLc116),
    }
  )
}
