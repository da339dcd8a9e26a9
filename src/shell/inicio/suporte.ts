/*
 * Remembers the environment a person chose to work in: the support choice lasts as long as the
 * tab, the accountant's stays in the browser across tabs. Ids are checked when read, not when
 * written, so a malformed one comes back as null.
 */
import { ehIdDeAmbiente } from '@/sessao/ajustes'

const CHAVE_DO_SUPORTE = 'tarvo.ambienteDoSuporte'
const CHAVE_DO_CONTADOR = 'tarvo.ambienteDoContador'

/**
 * The storage arrives as a function because merely touching sessionStorage or localStorage can
 * throw when the browser blocks it, and that has to happen inside the try.
 */
function ler(guardador: () => Storage, chave: string): string | null {
  try {
    const valor = guardador().getItem(chave)
    return ehIdDeAmbiente(valor) ? valor : null
  } catch {
    return null
  }
}

function guardar(guardador: () => Storage, chave: string, orgId: string | null): void {
  try {
    // Null and the empty string both erase the choice.
    if (orgId) guardador().setItem(chave, orgId)
    else guardador().removeItem(chave)
  } catch (erro) {
    console.warn('[suporte] não consegui guardar a escolha do ambiente', erro)
  }
}

/** O ambiente de cliente em que a equipe da plataforma entrou, nesta aba. */
export const ambienteDoSuporte = (): string | null => ler(() => sessionStorage, CHAVE_DO_SUPORTE)
export const guardarAmbienteDoSuporte = (orgId: string | null): void =>
  guardar(() => sessionStorage, CHAVE_DO_SUPORTE, orgId)

/** O cliente que o contador de fora escolheu atender. */
export const escolhaDoContador = (): string | null => ler(() => localStorage, CHAVE_DO_CONTADOR)
export const guardarEscolhaDoContador = (orgId: string | null): void =>
  guardar(() => localStorage, CHAVE_DO_CONTADOR, orgId)
