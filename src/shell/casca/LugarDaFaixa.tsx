import { type ReactNode, useEffect, useState } from 'react'
import { useAuth } from '@/sessao/contexto'
import { guardarNoAparelho, lerDoAparelho } from '../aparelho/guardados'
import { useChaveDaTela } from './telaAtual'

const CALMA_MS = 2000
const GESTOS = ['pointermove', 'pointerdown', 'wheel', 'keydown'] as const
const DEBAIXO_DO_PONTEIRO = ':is(a, button, input, select, textarea, label, tr):hover'

/** Espera até ninguém estar a caminho de um botão, nem parado em cima dele. */
function naCalma(agir: () => void): () => void {
  let relogio = 0
  function esperar() {
    clearTimeout(relogio)
    relogio = window.setTimeout(() => (document.querySelector(DEBAIXO_DO_PONTEIRO) ? esperar() : agir()), CALMA_MS)
  }
  esperar()
  for (const gesto of GESTOS) window.addEventListener(gesto, esperar, { capture: true, passive: true })
  return () => {
    clearTimeout(relogio)
    for (const gesto of GESTOS) window.removeEventListener(gesto, esperar, { capture: true })
  }
}

interface Props {
  /** Se há o que dizer; sem resposta, enquanto se lê. */
  ha?: boolean
  children?: ReactNode
}

/**
 * O lugar de uma faixa por cima de todas as telas, que só se sabe depois de ler os dados. Abre como ficou da última vez
 * neste aparelho, e muda com a tela ou na calma: quem vai clicar num botão não o vê fugir.
 */
export function LugarDaFaixa({ ha, children }: Props) {
  const { ator } = useAuth()
  const chave = `faixa-do-extrato:${ator?.orgId}:${ator?.uid}`
  const tela = useChaveDaTela()
  const [lugar, setLugar] = useState(() => ({ aberto: lerDoAparelho(chave) !== null, tela }))
  if (lugar.tela !== tela) setLugar({ aberto: ha ?? lugar.aberto, tela })
  const { aberto } = lugar

  useEffect(() => {
    if (ha === undefined) return
    guardarNoAparelho(chave, ha ? 'sim' : null)
    return ha === aberto ? undefined : naCalma(() => setLugar(antes => ({ ...antes, aberto: ha })))
  }, [ha, aberto, chave])

  return aberto && <div className="min-h-8 shrink-0 bg-white max-sm:min-h-11 print:hidden">{ha && children}</div>
}
