import { useEffect } from 'react'
import { useLocation } from 'react-router'

/** O id do controle de um campo da ficha: por ele, um endereço leva até ao próprio campo. */
export const idDoCampo = (campo: string): string => `ficha-${campo.replace('.', '-')}`

/** Aberta a ficha, o cursor vai ao campo que o endereço diz (`#ficha-esocial-racaCor`). */
export function useCursorNoCampo(aberta: boolean): void {
  const { hash } = useLocation()
  useEffect(() => {
    const campo = aberta && hash ? document.getElementById(hash.slice(1)) : null
    campo?.closest('details')?.setAttribute('open', '')
    campo?.scrollIntoView({ block: 'center' })
    campo?.focus({ preventScroll: true })
  }, [aberta, hash])
}
