import { createContext, useContext, useEffect, useEffectEvent } from 'react'

/** As telas de celular põem-no a `true`: nelas, o botão de voltar fecha a janela aberta em vez de sair da tela. */
export const VoltarFechaJanelas = createContext(false)

const abertas = new Set<() => void>()
/** A entrada do histórico que o botão de voltar gasta está lá. */
let marcada = false
let retirando = false

function marcar(): void {
  if (marcada) return
  // Com o resto do estado: é por ele que o roteador sabe em que ponto do histórico está. Quem recarregou já a tem.
  if (!history.state?.janelaDoApp) history.pushState({ ...history.state, janelaDoApp: true }, '')
  marcada = true
}

function aoVoltar(evento: PopStateEvent): void {
  if (!marcada || history.state?.janelaDoApp) return
  marcada = false
  // O roteador não soube desta entrada: para desfazer a volta de quem tem o que salvar, recarregaria a página.
  evento.stopImmediatePropagation()
  if (!retirando) for (const fechar of [...abertas]) fechar()
  else if (abertas.size) marcar()
  retirando = false
}

/** Antes de o roteador existir: quem ouve primeiro é que lhe pode esconder a volta. */
export const ouvirOVoltar = (): void => addEventListener('popstate', aoVoltar)

function retirarMarca(): void {
  if (abertas.size || !marcada || retirando) return
  // Quem seguiu um link da janela já está noutra entrada.
  if (history.state?.janelaDoApp) {
    retirando = true
    history.back()
  } else marcada = false
}

/** O botão de voltar do celular fecha o que está por cima. */
export function useVoltarFechaJanela(aberta: boolean, fechar: () => void): void {
  const fecharAgora = useEffectEvent(fechar)
  useEffect(() => {
    if (!aberta) return
    const fecharEsta = () => fecharAgora()
    abertas.add(fecharEsta)
    marcar()
    return () => {
      abertas.delete(fecharEsta)
      // Ao trocar uma janela por outra, a segunda já se abriu quando isto corre.
      setTimeout(retirarMarca)
    }
  }, [aberta])
}

export const useVoltarNestaTela = (fechar: () => void): void =>
  useVoltarFechaJanela(useContext(VoltarFechaJanelas), fechar)
