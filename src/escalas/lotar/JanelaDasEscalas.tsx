/*
 * Turns one tagged value into the window to show, so one of these windows is open at a time. The
 * parent owns that value and the last undoable action; the windows report back through callbacks.
 * Batch, undo and zeroing finish through concluir, which updates the undo offer, signals that the
 * marked people were used, and closes, in that order.
 */
import { pluralizar } from '@/data/texto/basico'
import type { CargosDiferentes } from '../agenda/efetivo'
import { SE_JA_SE_PUBLICOU } from '../agenda/turno'
import { CargosDoPosto } from '../postos/CargosDoPosto'
import type { Lotacao } from '../tipos'
import type { Cadastros } from './cadastros'
import { pedemOutraPublicacao } from './camposDoLote'
import { JanelaDaEquipe } from './JanelaDaEquipe'
import { JanelaDaLotacao } from './JanelaDaLotacao'
import { JanelaDeDesfazer } from './JanelaDeDesfazer'
import { JanelaDeNovaLotacao } from './JanelaDeNovaLotacao'
import { JanelaDeZerar } from './JanelaDeZerar'
import { JanelaDoLote } from './JanelaDoLote'
import type { PropostaDeLote } from './limiteLegal'
import type { UltimaAcao } from './salvarEdicao'

/**
 * The tag fixes which data comes along, so a window cannot be requested without what it needs. A
 * new variant also needs its case in the switch below.
 */
export type Janelas =
  | { tipo: 'lotacao'; lotacao: Lotacao }
  | { tipo: 'nova' | 'equipe'; postoId: string }
  | { tipo: 'lote'; proposta: PropostaDeLote }
  | { tipo: 'desfazer'; loteId: string }
  | { tipo: 'zerar'; funcionarioIds: readonly string[] }
  | { tipo: 'cargos'; postoId: string; dados: CargosDiferentes }

interface Props {
  janela: Janelas
  cadastros: Cadastros
  aoFechar: () => void
  aoPoderDesfazer: (acao: UltimaAcao | null) => void
  aoUsarAsMarcadas: () => void
}

export function JanelaDasEscalas({ janela, cadastros, aoFechar, aoPoderDesfazer, aoUsarAsMarcadas }: Props) {
  const comum = { cadastros, aoFechar }
  function concluir(acao?: UltimaAcao | null) {
    // Three outcomes are told apart: an action replaces the undo offer, null clears it, and
    // undefined leaves it as it is. That is why the test is against undefined and not for
    // truthiness.
    if (acao !== undefined) aoPoderDesfazer(acao)
    aoUsarAsMarcadas()
    aoFechar()
  }
  switch (janela.tipo) {
    case 'lotacao':
      // Works on a single lotação, so it bypasses concluir and leaves the marked people alone.
      return <JanelaDaLotacao lotacao={janela.lotacao} aoFechar={aoFechar} aoPoderDesfazer={aoPoderDesfazer} />
    case 'nova':
      return <JanelaDeNovaLotacao postoId={janela.postoId} aoFechar={aoFechar} />
    case 'equipe':
      return <JanelaDaEquipe {...comum} postoId={janela.postoId} />
    case 'lote':
      return (
        <JanelaDoLote
          {...comum}
          proposta={janela.proposta}
          aoAplicar={({ id, titulo, total, itens }) => {
            const aplicado = `Lote aplicado em ${pluralizar(total, 'lotação', 'lotações')}: ${titulo}.`
            // One changed item that pedemOutraPublicacao accepts is enough to add the republishing
            // sentence to the whole batch's text.
            const publicar = itens.some(({ depois }) => pedemOutraPublicacao(depois))
            concluir({ tipo: 'lote', loteId: id, texto: publicar ? `${aplicado} ${SE_JA_SE_PUBLICOU}` : aplicado })
          }}
        />
      )
    case 'desfazer':
      // The batch has just been undone, so null withdraws the offer to undo it again.
      return <JanelaDeDesfazer {...comum} loteId={janela.loteId} aoDesfazer={() => concluir(null)} />
    case 'zerar':
      // Called without an argument: zeroing leaves an earlier undo offer in place.
      return <JanelaDeZerar {...comum} candidatos={janela.funcionarioIds} aoZerar={() => concluir()} />
    case 'cargos': {
      // When the register has no such post, nothing is rendered.
      const posto = cadastros.postoDe(janela.postoId)
      return posto && <CargosDoPosto posto={posto} dados={janela.dados} aoFechar={aoFechar} />
    }
  }
}
