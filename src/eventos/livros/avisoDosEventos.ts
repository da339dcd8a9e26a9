import type { Ator } from '@/sessao/permissoes/ator'
import { veValores } from '@/sessao/permissoes/direitos'
import { limitesDe } from '@/sessao/permissoes/limites'

const SEM_O_DINHEIRO = 'Sem o dinheiro dos eventos: o seu acesso não o mostra.'
const SO_ALGUMAS_CASAS = 'O dinheiro dos eventos é só o das casas que o seu acesso mostra.'

/** O que falta nas somas de quem não recebe este dinheiro, ou só recebe uma parte. */
export function avisoDosEventos(ator: Ator | null | undefined): string | null {
  if (!ator || !veValores(ator)) return SEM_O_DINHEIRO
  return limitesDe(ator).casas.length ? SO_ALGUMAS_CASAS : null
}
