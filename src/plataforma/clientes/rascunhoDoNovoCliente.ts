/*
 * Keeps the unfinished new-client form in the browser's localStorage, under one key, so that it
 * can be read back, replaced or forgotten. Storage failures never reach the caller: reading
 * answers null and writing only warns.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { type FormularioDoNovoCliente, formularioVazio } from './formularioDoNovoCliente'

const CHAVE = 'tarvo.novoCliente'

type Campos = Record<string, unknown>

/** Só o que tem o tipo de sempre: um rascunho de outra versão não estraga o formulário. */
const comOsGuardados = <F extends object>(vazio: F, guardado: Campos): F =>
  ({
    ...vazio,
    ...Object.fromEntries(
      Object.entries(vazio).flatMap(([campo, padrao]) => {
        const valor = guardado[campo]
        // A stored value is taken only if its type matches the default's: a number saved where the
        // form has text is dropped and the default stays. Objects never pass.
        const serve = padrao !== null && typeof padrao !== 'object' && valor !== null && typeof valor === typeof padrao
        return serve ? [[campo, valor]] : []
      }),
    ),
  }) as F

export function lerRascunhoDoNovoCliente(): FormularioDoNovoCliente | null {
  try {
    const guardado: unknown = JSON.parse(localStorage.getItem(CHAVE) ?? 'null')
    if (!ehMapa(guardado)) return null
    const form = comOsGuardados(formularioVazio(), guardado)
    // The nested end object was skipped above, so it is merged field by field here.
    return ehMapa(guardado.end) ? { ...form, end: comOsGuardados(form.end, guardado.end) } : form
  } catch {
    return null
  }
}

export function guardarRascunhoDoNovoCliente(form: FormularioDoNovoCliente): void {
  try {
    localStorage.setItem(CHAVE, JSON.stringify(form))
  } catch (erro) {
    console.warn('[novo cliente] o rascunho não coube neste navegador', erro)
  }
}

export function esquecerRascunhoDoNovoCliente(): void {
  try {
    localStorage.removeItem(CHAVE)
  } catch {
    // Sem onde guardar, não havia rascunho.
  }
}
