/*
 * Asks for a CPF or phone number at the door and passes the typed text to the caller on submit.
 * The search happens outside: its outcome comes back through aviso, and the typed text stays in
 * the field so it can be corrected.
 */
import { type FormEvent, useState } from 'react'
import { AvisoDoRelogio, BotaoDoRelogio } from '@/ponto/bater/relogio/pecas'
import { SEM_TOQUE_MS, useFazerSozinho } from './useFazerSozinho'

interface Props {
  aviso: string
  aoProcurar: (digitado: string) => void
  aoVoltar: () => void
  aoDescansar: () => void
}

export function PeloNumero({ aviso, aoProcurar, aoVoltar, aoDescansar }: Props) {
  const [digitado, setDigitado] = useState('')
  // Passing digitado makes each change to the text restart the wait; without it, someone typing
  // slowly would be sent back to rest midway.
  useFazerSozinho(aoDescansar, SEM_TOQUE_MS, digitado)
  const procurar = (evento: FormEvent) => {
    // Without this the browser would submit the form itself and reload the page.
    evento.preventDefault()
    // Goes out exactly as typed, punctuation included.
    aoProcurar(digitado)
  }
  return (
    <form onSubmit={procurar} className="flex w-full max-w-xl flex-col items-center gap-5">
      <label className="w-full">
        <span className="mb-2 block text-2xl font-semibold">Seu CPF, ou o telefone com DDD</span>
        <input
          // biome-ignore lint/a11y/noAutofocus: quem tocou em "Digitar" espera o teclado
          autoFocus
          inputMode="numeric"
          autoComplete="off"
          maxLength={18}
          value={digitado}
          onChange={({ target }) => setDigitado(target.value)}
          className="min-h-18 w-full rounded-2xl border-2 border-(--borda) bg-white px-4 text-center text-3xl font-semibold text-slate-900 tabular-nums"
        />
      </label>
      {aviso && <AvisoDoRelogio>{aviso}</AvisoDoRelogio>}
      <div className="flex flex-wrap justify-center gap-3">
        <BotaoDoRelogio onClick={aoVoltar}>Voltar</BotaoDoRelogio>
        <BotaoDoRelogio type="submit" principal>
          Continuar
        </BotaoDoRelogio>
      </div>
    </form>
  )
}
