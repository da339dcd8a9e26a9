import { useEffect, useRef, useState } from 'react'

const FORMULARIO = 'form, [role="dialog"]'

/** O de outra aba, que ninguém abriria, deixaria o botão desta sem agir e sem dizer por quê. */
const seMostra = (campo: HTMLInputElement) =>
  campo.checkVisibility?.() !== false || !!campo.closest('details, [data-abre-ao-cobrar]')

const semValor = (campo: HTMLInputElement) =>
  (campo.hasAttribute('data-sem-valor') || campo.validity.badInput) &&
  !campo.matches(':disabled') &&
  !campo.closest('[data-sem-aviso]') &&
  seMostra(campo)

/** Os do formulário ou da janela em que se está; fora deles, os que estão soltos na página. */
function camposEmVolta(lugar: Element | null): HTMLInputElement[] {
  const formulario = lugar?.closest(FORMULARIO)
  if (formulario) return [...formulario.querySelectorAll('input')]
  return [...document.querySelectorAll('input')].filter(campo => !campo.closest(FORMULARIO))
}

/**
 * Uma data pela metade chega à tela como vazia, e salvar apagaria a que está guardada. Responde se é o caso, e leva a
 * pessoa ao primeiro campo assim: ele recebe `invalid`, que uma aba escondida com `data-abre-ao-cobrar` ouve para se
 * mostrar.
 */
export function cobrarCampoSemValor(lugar: Element | null): boolean {
  const campo = camposEmVolta(lugar).find(semValor)
  campo?.closest('details')?.setAttribute('open', '')
  if (campo?.validity.badInput) campo.reportValidity()
  else campo?.dispatchEvent(new Event('invalid'))
  return !!campo
}

/** Para o campo que guarda um texto que pode não ser um valor: `cobrado` desde que isso impediu alguém de salvar. */
export function useCampoSemValor(estaSemValor: boolean) {
  const ref = useRef<HTMLInputElement>(null)
  const [cobrancas, setCobrancas] = useState(0)
  if (cobrancas && !estaSemValor) setCobrancas(0)
  useEffect(() => {
    if (cobrancas) ref.current?.focus()
  }, [cobrancas])
  return {
    cobrado: cobrancas > 0,
    atributos: {
      ref,
      'data-sem-valor': estaSemValor ? '' : undefined,
      ...(cobrancas > 0 && { 'aria-invalid': true }),
      onInvalid: () => setCobrancas(n => n + 1),
    },
  }
}
