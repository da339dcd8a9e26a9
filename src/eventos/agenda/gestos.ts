/*
 * Holds the table of what can be done with a night, pairing each button with the window it opens
 * and the condition for offering it. A condition looks at the night, at the actor's rights, or at
 * both, and small shared predicates keep related buttons in agreement. The chosen window receives
 * the night, the loaded data and a callback for closing.
 */
import type { ComponentType } from 'react'
import type { Ator } from '@/sessao/permissoes/ator'
import { atorPode } from '@/sessao/permissoes/ator'
import { veValores } from '@/sessao/permissoes/direitos'
import { BookDoEvento } from '../book/JanelaDoBook'
import {
  AlinharDiarias,
  AnularPresenca,
  CorrigirFuncao,
  JustificarSaida,
  LancarPresenca,
} from '../corrigir/JanelasDasPresencas'
import {
  CancelarEvento,
  EncerrarEvento,
  ExcluirEvento,
  ReabrirEscala,
  ReativarEvento,
} from '../encerrar/JanelasDaNoite'
import { JanelaDaEquipe } from '../escalar/JanelaDaEquipe'
import { JanelaDaPorta } from '../historico/JanelaDaPorta'
import { JanelaDoHistorico } from '../historico/JanelaDoHistorico'
import { mudaNoiteComecada } from '../lancar/foraDaHora'
import { DuplicarEvento, EditarEvento } from '../montar/EditarEvento'
import type { DadosDosEventos } from '../noite/useDadosDosEventos'
import { JanelaDoPagamento } from '../pagar/JanelaDoPagamento'
import { JanelaDoTermo } from '../termo/JanelaDoTermo'
import type { Evento } from '../tipos'

export interface PropsDoGesto {
  evento: Evento
  dados: DadosDosEventos
  aoFechar: () => void
}

/** O que se pode fazer com uma noite: um botão no cartão dela, que abre uma janela. */
export interface GestoDoEvento {
  id: string
  rotulo: string
  perigo?: boolean
  /** À vista no cartão; os outros ficam no menu. */
  principal?: true
  /**
   * Answers from its two arguments alone, so it can be called outside the screen, as the test does
   * with a night that has few fields filled. A condition that reads a new field should cope with
   * undefined.
   */
  quando: (evento: Evento, quem: Ator) => boolean
  Janela: ComponentType<PropsDoGesto>
}

const podeEditar = (_: Evento, quem: Ator): boolean => atorPode(quem, 'editar')
/**
 * A cancelled night is not open even if it was never closed, so both fields have to be looked at.
 */
const estaAberta = ({ encerradoEm, status }: Evento): boolean => !encerradoEm && status !== 'Cancelado'
/**
 * Both rights are required: an actor who may edit but does not see values is not offered these
 * buttons.
 */
const mexeNoDinheiro = (_: Evento, quem: Ator): boolean => veValores(quem) && atorPode(quem, 'editar')
/**
 * `encerradoEm` is not consulted, so a closed night still offers these corrections. The right
 * comes from `mudaNoiteComecada`, not straight from `atorPode`.
 */
const naNoite = (evento: Evento, quem: Ator): boolean => evento.status !== 'Cancelado' && mudaNoiteComecada(quem)

/**
 * The ids are also the keys the test uses to find a button, so renaming one means renaming it
 * there.
 */
export const GESTOS_DO_EVENTO: readonly GestoDoEvento[] = [
  { id: 'equipe', rotulo: 'Equipe', principal: true, quando: () => true, Janela: JanelaDaEquipe },
  { id: 'editar', rotulo: 'Editar', principal: true, quando: podeEditar, Janela: EditarEvento },
  {
    id: 'duplicar',
    rotulo: 'Duplicar',
    quando: (_, quem) => atorPode(quem, 'inserir'),
    Janela: DuplicarEvento,
  },
  {
    id: 'termo',
    rotulo: 'Termo',
    principal: true,
    // A night that was closed and later cancelled keeps `encerradoEm`, hence the second check on
    // the status.
    quando: evento => !!evento.encerradoEm && evento.status !== 'Cancelado',
    Janela: JanelaDoTermo,
  },
  {
    id: 'pagar',
    rotulo: 'Pagar as diárias',
    quando: evento => evento.status !== 'Cancelado',
    Janela: JanelaDoPagamento,
  },
  { id: 'book', rotulo: 'Book da equipe', quando: () => true, Janela: BookDoEvento },
  { id: 'porta', rotulo: 'Equipe e porta', quando: () => true, Janela: JanelaDaPorta },
  { id: 'historico', rotulo: 'Histórico', quando: () => true, Janela: JanelaDoHistorico },
  { id: 'lancar', rotulo: 'Lançar presença', quando: naNoite, Janela: LancarPresenca },
  { id: 'anular', rotulo: 'Anular uma presença', quando: naNoite, Janela: AnularPresenca },
  { id: 'justificar', rotulo: 'Justificar uma saída', quando: naNoite, Janela: JustificarSaida },
  { id: 'alinhar', rotulo: 'Alinhar as diárias', quando: mexeNoDinheiro, Janela: AlinharDiarias },
  { id: 'corrigir', rotulo: 'Corrigir a função', quando: mexeNoDinheiro, Janela: CorrigirFuncao },
  {
    id: 'encerrar',
    rotulo: 'Encerrar',
    quando: (evento, quem) => podeEditar(evento, quem) && estaAberta(evento),
    Janela: EncerrarEvento,
  },
  {
    id: 'reabrir-escala',
    rotulo: 'Reabrir a escala',
    // The schedule must have been closed while the night itself is still open; once the night is
    // closed, `reativar` is offered instead.
    quando: (evento, quem) => podeEditar(evento, quem) && !!evento.escalaFechadaEm && estaAberta(evento),
    Janela: ReabrirEscala,
  },
  {
    id: 'reativar',
    rotulo: 'Reativar',
    // The exact opposite of the state `encerrar` requires, so the two never appear together. It
    // also covers cancelled nights, which can be reactivated too.
    quando: (evento, quem) => podeEditar(evento, quem) && !estaAberta(evento),
    Janela: ReativarEvento,
  },
  {
    id: 'cancelar',
    rotulo: 'Cancelar o evento',
    perigo: true,
    // Only the status matters here: a closed night can still be cancelled.
    quando: (evento, quem) => podeEditar(evento, quem) && evento.status !== 'Cancelado',
    Janela: CancelarEvento,
  },
  {
    id: 'excluir',
    rotulo: 'Excluir',
    perigo: true,
    // No state of the night blocks this one; the right to delete is enough.
    quando: (_, quem) => atorPode(quem, 'excluir'),
    Janela: ExcluirEvento,
  },
]
