import { useEffect, useEffectEvent } from 'react'

const MARCA = { janelaDoApp: true }
let abertas = 0

/** O botão de voltar do celular fecha o que está por cima, em vez de sair da tela. */
export function useVoltarFechaJanela(aberta: boolean, fechar: () => void): void {
  const fecharAgora = useEffectEvent(fechar)
  useEffect(() => {
    if (!aberta) return
    let voltou = false
    if (abertas++ === 0) history.pushState(MARCA, '')
    const aoVoltar = () => {
      voltou = true
      fecharAgora()
    }
    addEventListener('popstate', aoVoltar)
    return () => {
      removeEventListener('popstate', aoVoltar)
      abertas--
      // Ao trocar uma janela por outra, a segunda já se abriu quando isto corre.
      setTimeout(() => {
        if (!abertas && !voltou && history.state?.janelaDoApp) history.back()
      })
    }
  }, [aberta])
}
