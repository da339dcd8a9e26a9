/*
 * Decides which actions an asset's page offers to a given person. The asset's state and holder
 * choose the ordered candidates, the events may add a pending return from repair, and permissions
 * then filter the list. An action is finer than an event type, so ACOES_DA_FICHA maps each one to
 * the type that is recorded and checked.
 */
import { permissaoDoMovimentoDePatrimonio } from '@/sessao/permissoes/acoes'
import { type Ator, atorPode } from '@/sessao/permissoes/ator'
import { faltaAVolta } from '../../consertar/idaEVolta'
import { cuidaDosConsertos } from '../../consertar/quemConserta'
import type { Ativo, EventoDoAtivo, TipoDeEventoDoAtivo } from '../../tipos'

export type AcaoDaFicha =
  Exclude<TipoDeEventoDoAtivo, 'entrada' | 'estorno' | 'ocorrencia'> | 'extravio' | 'encontrado' | 'preventiva'

interface DefinicaoDaAcao {
  rotulo: string
  /**
   * Several actions may share a type: 'extravio' and 'preventiva' are both 'ocorrencia', and
   * 'encontrado' is recorded, and permitted, as a 'transferencia'.
   */
  tipo: TipoDeEventoDoAtivo
}

export const ACOES_DA_FICHA: Readonly<Record<AcaoDaFicha, DefinicaoDaAcao>> = {
  entrega: { rotulo: 'Entregar a alguém', tipo: 'entrega' },
  devolucao: { rotulo: 'Receber de volta', tipo: 'devolucao' },
  transferencia: { rotulo: 'Mudar de lugar', tipo: 'transferencia' },
  'manutencao-envio': { rotulo: 'Mandar para conserto', tipo: 'manutencao-envio' },
  'manutencao-retorno': { rotulo: 'Voltou do conserto', tipo: 'manutencao-retorno' },
  contagem: { rotulo: 'Conferir', tipo: 'contagem' },
  preventiva: { rotulo: 'Preventiva feita', tipo: 'ocorrencia' },
  extravio: { rotulo: 'Não encontrado', tipo: 'ocorrencia' },
  encontrado: { rotulo: 'Foi encontrado', tipo: 'transferencia' },
  baixa: { rotulo: 'Dar baixa', tipo: 'baixa' },
  reativacao: { rotulo: 'Reativar', tipo: 'reativacao' },
}

/** Quem o pode registrar é também quem o pode estornar. */
export function podeRegistrarEvento(quem: Ator, tipo: TipoDeEventoDoAtivo): boolean {
  // A ida e a volta do conserto levam a ordem da assistência junto.
  if (tipo === 'manutencao-envio' || tipo === 'manutencao-retorno') return cuidaDosConsertos(quem)
  const acao = permissaoDoMovimentoDePatrimonio(tipo)
  // A type with no permission tied to it is open to everyone.
  return !acao || atorPode(quem, acao)
}

const NO_LUGAR = ['manutencao-envio', 'contagem', 'preventiva', 'extravio', 'baixa'] as const

/**
 * The order here is the order on screen. An asset held by a person is not offered 'transferencia':
 * it goes back first or is delivered to someone else.
 */
function noLugarOndeEsta({ estado, posseTipo }: Ativo): readonly AcaoDaFicha[] {
  if (estado === 'baixado') return ['reativacao']
  if (estado === 'manutencao') return ['manutencao-retorno', 'contagem', 'baixa']
  if (estado === 'extraviado') return ['encontrado', 'baixa']
  return posseTipo === 'pessoa' ? ['devolucao', 'entrega', ...NO_LUGAR] : ['entrega', 'transferencia', ...NO_LUGAR]
}

/**
 * An asset in use or available may still have a return to record, and that goes last. The state
 * 'manutencao' already lists it, so it is not added twice.
 */
function cabemAgora(ativo: Ativo, eventos: readonly EventoDoAtivo[]): readonly AcaoDaFicha[] {
  const acoes = noLugarOndeEsta(ativo)
  return ativo.estado === 'em-uso' || ativo.estado === 'disponivel'
    ? [...acoes, ...(faltaAVolta(eventos) ? (['manutencao-retorno'] as const) : [])]
    : acoes
}

/** O que se pode fazer ao bem agora, do mais comum ao mais raro. */
export const acoesDaFicha = (ativo: Ativo, quem: Ator, eventos: readonly EventoDoAtivo[] = []): AcaoDaFicha[] =>
  cabemAgora(ativo, eventos).filter(acao => podeRegistrarEvento(quem, ACOES_DA_FICHA[acao].tipo))
