/*
 * A colour picker and a text box edit the same string, and both report through `aoMudar`.
 */
import { ehCorDaMarca } from '@/data/ui/cor'
import { comoCampo } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { PropsDoControle } from '@/data/ui/formulario/controle'

interface Props extends PropsDoControle {
  valor: string
  aoMudar: (valor: string) => void
  rotulo: string
}

/**
 * `id` is kept out of `resto` because both inputs receive the rest, and an id may appear only once
 * in the page.
 */
export const CampoDeCor = comoCampo(function CampoDeCor({ valor, aoMudar, rotulo, id, ...resto }: Props) {
  // A half-typed code stays in the text box while the picker shows black, without changing
  // `valor`. Typed text is trimmed and cut to seven characters: " #1a2b3c4" becomes "#1a2b3c".
  const valida = ehCorDaMarca(valor)
  return (
    <div className="flex items-center gap-2">
      <input
        {...resto}
        id={id}
        type="color"
        aria-label={rotulo}
        value={valida ? valor : '#000000'}
        onChange={evento => aoMudar(evento.target.value)}
        className="alvo-quadrado shrink-0 cursor-pointer rounded-md border border-slate-300 bg-white p-1"
      />
      <CampoTexto
        aria-label={`${rotulo} (código)`}
        error={!valida}
        {...resto}
        value={valor}
        spellCheck={false}
        autoComplete="off"
        aoMudar={texto => aoMudar(texto.trim().slice(0, 7))}
        className="max-w-28 font-mono"
      />
    </div>
  )
})
