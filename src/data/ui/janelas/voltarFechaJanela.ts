import { createContext, useContext, useEffect, useEffectEvent } from 'react'

/** As telas de celular põem-no a `true`: nelas, o botão de voltar fecha a janela aberta em vez de sair da tela. */
export const VoltarFechaJanelas = createContext(false)

const abertas = new Set<() => void>()
/** A entrada do histórico que o botão de voltar gasta está lá. */
let marcada = false
/** Em que lugar do histórico está a tela da janela, como o roteador o conta. */
let lugar: unknown
let retirando = false

function marcar(): void {
  if (marcada) return
  // Com o resto do estado: é por ele que o roteador sabe em que ponto do histórico está. Quem recarregou já a tem.
  if (!history.state?.janelaDoApp) history.pushState({ ...history.state, janelaDoApp: true }, '')
  lugar = history.state?.idx
  marcada = true
}

function marcarSeHa(): void {
  if (abertas.size) marcar()
}

function aoVoltar(evento: PopStateEvent): void {
  if (!marcada || evento.state?.janelaDoApp) return
  marcada = false
  // Quem saltou para outra tela no instante em que a janela se fechava tem de lá chegar.
  const ficou = (evento.state?.idx ?? lugar) === lugar
  // O roteador não soube desta entrada: para desfazer a volta de quem tem o que salvar, recarregaria a página.
  if (ficou) evento.stopImmediatePropagation()
  if (retirando) {
    acabarDeRetirar()
    marcarSeHa()
    return
  }
  if (ficou) for (const fechar of [...abertas]) fechar()
  // Quem responde que fica, por ter o que salvar, conta com o voltar para fechar a janela da próxima vez.
  addEventListener('click', marcarSeHa, { once: true })
}

/** Antes de o roteador existir: quem ouve primeiro é que lhe pode esconder a volta. */
export const ouvirOVoltar = (): void => addEventListener('popstate', aoVoltar)

/** O navegador que nada tem atrás, como o de um aplicativo que o telefone fechou e reabriu, não chega a voltar. */
const ESPERA_DA_VOLTA_MS = 2_000
let espera: ReturnType<typeof setTimeout> | undefined
const idas: { gesto: 'pushState' | 'replaceState'; ida: Parameters<History['pushState']> }[] = []

/**
 * O navegador volta daí a um instante. Quem já fosse a outra tela seria levado de volta à da janela: o endereço dela
 * espera, e o roteador já conta com ele no histórico.
 */
function retirar(): void {
  retirando = true
  const daJanela = history.state
  const adiar = (gesto: 'pushState' | 'replaceState') => ({
    configurable: true,
    value: (...ida: Parameters<History['pushState']>) => void idas.push({ gesto, ida }),
  })
  Object.defineProperties(history, {
    state: { configurable: true, get: () => (idas.length ? idas.at(-1)!.ida[0] : daJanela) },
    pushState: adiar('pushState'),
    replaceState: adiar('replaceState'),
  })
  espera = setTimeout(() => {
    marcada = false
    const { janelaDoApp: _, ...estado } = daJanela
    idas.unshift({ gesto: 'replaceState', ida: [estado, ''] })
    acabarDeRetirar()
  }, ESPERA_DA_VOLTA_MS)
  history.back()
}

function acabarDeRetirar(): void {
  retirando = false
  clearTimeout(espera)
  for (const trocado of ['state', 'pushState', 'replaceState']) Reflect.deleteProperty(history, trocado)
  for (const { gesto, ida } of idas.splice(0)) history[gesto](...ida)
}

function retirarMarca(): void {
  if (abertas.size || !marcada || retirando) return
  // Quem seguiu um link da janela já está noutra entrada.
  if (history.state?.janelaDoApp) retirar()
  else marcada = false
}

/** O botão de voltar fecha o que está por cima; devolve o que chamar quando ele se fechar. */
export function voltarFecha(fechar: () => void): () => void {
  abertas.add(fechar)
  marcar()
  return () => {
    abertas.delete(fechar)
    // Ao trocar uma janela por outra, a segunda já se abriu quando isto corre.
    setTimeout(retirarMarca)
  }
}

export function useVoltarFechaJanela(aberta: boolean, fechar: () => void): void {
  const fecharAgora = useEffectEvent(fechar)
  useEffect(() => {
    if (aberta) return voltarFecha(() => fecharAgora())
  }, [aberta])
}

export const useVoltarNestaTela = (fechar: () => void): void =>
  useVoltarFechaJanela(useContext(VoltarFechaJanelas), fechar)
