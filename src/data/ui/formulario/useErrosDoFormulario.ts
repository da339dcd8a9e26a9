import { useEffect, useState } from 'react'
import { useToast } from '../avisos/toasts'
import { type ErrosPorCampo, primeiroErro } from './errosPorCampo'

const CONTROLE = ':is(input, select, textarea, button):enabled:not([title="Ajuda"])'

/** Do botão apertado para fora, os da primeira caixa que os tenha: outro formulário da tela não conta. */
function camposMarcados(lugar: Element | null): HTMLElement[] {
  const caixa = lugar?.closest('form, [role="dialog"]') ?? lugar
  if (!caixa) return []
  const campos = [...caixa.querySelectorAll<HTMLElement>('[data-erro-no-campo]')]
  return campos.length ? campos : camposMarcados(caixa.parentElement)
}

/** No Safari, o botão apertado não recebe o foco: vale a janela de cima. */
const ondeSeApertou = () =>
  document.activeElement === document.body
    ? ([...document.querySelectorAll('[role="dialog"]')].at(-1) ?? document.body)
    : document.activeElement

/** Leva a pessoa ao primeiro campo marcado do formulário em que ela está. */
export function irAoPrimeiroErro(lugar = ondeSeApertou()): void {
  const campos = camposMarcados(lugar)
  for (const campo of campos) campo.closest('details')?.setAttribute('open', '')
  // Os de uma aba escondida esperam a vez dela.
  const campo = campos.find(um => um.getClientRects().length) ?? campos[0]
  campo?.scrollIntoView({ block: 'nearest' })
  campo?.querySelector<HTMLElement>(CONTROLE)?.focus({ preventScroll: true })
}

/**
 * Marca os campos errados de quem tentou salvar, até que cada um esteja certo.
 *
 *     const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaConta(form))
 *     if (cobrarErros()) return // ao salvar
 *     <CampoForm label="Apelido" error={erros.apelido}>
 */
export function useErrosDoFormulario<Campo extends string>(conferir: () => ErrosPorCampo<Campo>) {
  const notificar = useToast()
  const [cobranca, setCobranca] = useState<{ de: Element | null } | null>(null)
  useEffect(() => {
    if (cobranca) irAoPrimeiroErro(cobranca.de)
  }, [cobranca])
  return {
    erros: cobranca ? conferir() : ({} as ErrosPorCampo<Campo>),
    /** Responde se há erro; havendo, diz o primeiro e leva ao campo dele. */
    cobrarErros(): boolean {
      const erro = primeiroErro(conferir())
      setCobranca(erro ? { de: ondeSeApertou() } : null)
      if (erro) notificar(erro, 'error')
      return !!erro
    },
  }
}
