/*
 * Combines what a row records about the government with its S-1010 events, for two purposes:
 * showing the rubric's situation and deciding whether it can be removed. For the situation, only
 * the latest event is considered, alongside the row's status in the given environment. For
 * removal, a reason found means no, and the absence of one means yes.
 */
import type { AmbienteDoEsocial } from '@/cadastro/esocial/ambiente'
import type { EventoEsocial } from '@/esocial/tipos'
import { estaACaminho } from '../podeDesativarLinha'
import {
  estaNoGoverno,
  nomeDaVerba,
  type RubricaDaEmpresa,
  type SituacaoNoGoverno,
  situacaoNoGoverno,
} from '../rubricaDaEmpresa'

type Evento = Pick<EventoEsocial, 'situacao'>

function peranteOGoverno(situacao: SituacaoNoGoverno, evento?: Evento | null) {
  // The order of these tests matters. An accepted event counts only while the row says it was
  // never sent, so a row changed after acceptance still shows as alterada.
  if (situacao === 'aceita' || (situacao === 'nunca_enviada' && evento?.situacao === 'aceito')) return 'aceita'
  if (situacao === 'alterada_depois') return 'alterada'
  // Tested before enviada, so a rejected event prevails over a row still marked as sent.
  if (situacao === 'rejeitada' || evento?.situacao === 'rejeitado') return 'rejeitada'
  if (situacao === 'enviada' || (evento && estaACaminho(evento))) return 'enviada'
  return evento?.situacao === 'rascunho' ? 'rascunho' : 'nao_enviada'
}

/**
 * conferida needs the nature as well as the date: a row checked without natRubr is not reported as
 * checked.
 */
export const situacaoDaRubrica = (
  linha: RubricaDaEmpresa,
  ultimoEvento?: Evento | null,
  ambiente?: AmbienteDoEsocial,
) =>
  ({
    conferida: !!linha.conferidaEm && !!linha.dados.natRubr,
    semNatureza: !linha.dados.natRubr,
    desativada: !!linha.desativada,
    governo: peranteOGoverno(situacaoNoGoverno(linha, ambiente), ultimoEvento),
  }) as const

const A_CAMINHO = 'O S-1010 dela está a caminho do governo.'

function porQueFica(linha: RubricaDaEmpresa, eventos: readonly Evento[]): string | null {
  if (linha.tipo !== 'rubrica') return 'Por aqui só sai rubrica da tabela.'
  if (estaNoGoverno(linha.noGoverno)) return 'Já foi aceita pelo governo e continua existindo lá.'
  if (linha.noGoverno === 'enviada') return A_CAMINHO
  // The first event that matches gives the reason, so the order of the list may change the message
  // but not the verdict.
  for (const evento of eventos) {
    if (evento.situacao === 'rascunho')
      return 'Tem um S-1010 em rascunho: descarte-o em "Pede ação" antes de tirar a rubrica.'
    if (evento.situacao === 'aceito') return 'Já foi aceita pelo governo: lá ela continua existindo.'
    if (estaACaminho(evento)) return A_CAMINHO
  }
  const { verba } = linha.dados
  return verba
    ? `A folha deste sistema usa esta rubrica (é a de "${nomeDaVerba(verba)}"): ligue a verba a outra rubrica antes de tirar esta.`
    : null
}

export function podeTirarRubrica(
  linha: RubricaDaEmpresa,
  eventos: readonly Evento[],
): { pode: boolean; motivo: string | null } {
  const motivo = porQueFica(linha, eventos)
  return { pode: !motivo, motivo }
}
