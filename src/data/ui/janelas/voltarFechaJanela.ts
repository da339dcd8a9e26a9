import { createContext, useContext, useEffect, useEffectEvent, useState } from 'react'
import { perguntasAbertas, recusarPerguntas } from './perguntasAbertas'

/** As telas de celular põem-no a `true`: nelas, o botão de voltar fecha a janela aberta em vez de sair da tela. */
export const VoltarFechaJanelas = createContext(false)

let telasDeCelular = 0

/** As perguntas soltas desenham-se fora da tela: é por aqui que sabem se o voltar dela as fecha. */
export const estaNumaTelaDeCelular = (): boolean => telasDeCelular > 0

export function useTelaDeCelular(esta: boolean): void {
  useEffect(() => {
    if (!esta) return
    telasDeCelular++
    return () => void telasDeCelular--
  }, [esta])
}

type Gesto = 'pushState' | 'replaceState'
type Ida = Parameters<History['pushState']>

/** Em que lugar do histórico se está, como o roteador os conta. */
const lugar = (): unknown => history.state?.idx

/** Pela ordem em que se abriram, e cada uma com o lugar em que está. */
const abertas = new Map<() => void, unknown>()
const abertasAqui = () => [...abertas].flatMap(([fechar, em]) => (em === lugar() ? fechar : []))

/** Enquanto se está na entrada do histórico que o botão de voltar gasta; `trocada`, pelo endereço que a tela entretanto lhe deu. */
let marca: { em: unknown; trocada?: Ida } | null = null
let retirando = false
/** O voltar gastou a marca, e ela vai voltar: quem entretanto se abre conta com essa. */
let repondo = false

function trocarGestos(fazer: (gesto: Gesto, ida: Ida) => void): void {
  const trocado = (gesto: Gesto) => ({ configurable: true, value: (...ida: Ida) => fazer(gesto, ida) })
  Object.defineProperties(history, { pushState: trocado('pushState'), replaceState: trocado('replaceState') })
}

function sairDaMarca(): typeof marca {
  for (const trocado of ['state', 'pushState', 'replaceState']) Reflect.deleteProperty(history, trocado)
  const deixada = marca
  marca = null
  return deixada
}

function entrarNaMarca(): void {
  const nova: typeof marca = { em: lugar() }
  marca = nova
  repondo = false
  trocarGestos((gesto, ida) => {
    if (gesto === 'pushState') {
      sairDaMarca()
      return history.pushState(...ida)
    }
    const [estado, titulo, endereco] = ida
    History.prototype.replaceState.call(history, { ...estado, janelaDoApp: true }, titulo, endereco)
    nova.trocada = [estado, '', location.href]
  })
}

function marcarSeHa(): void {
  if (marca || !abertasAqui().length) return
  // Com o resto do estado: é por ele que o roteador sabe em que ponto do histórico está. Quem recarregou já a tem.
  if (!history.state?.janelaDoApp) history.pushState({ ...history.state, janelaDoApp: true }, '')
  entrarNaMarca()
}

/** Debaixo da que se fechou há outra, ou quem a ia fechar ficou: o voltar seguinte também é para ela. */
function repor(em: unknown): void {
  repondo &&= em === lugar() && abertasAqui().length > 0
  // A que se gastou continua à frente. Uma nova, posta sem um toque na tela, o navegador saltava-a.
  if (repondo) history.forward()
  else marcarSeHa()
}

function aoVoltar(evento: PopStateEvent): void {
  const deixada = marca && sairDaMarca()
  const daJanela = !!evento.state?.janelaDoApp
  const reposta = repondo && daJanela
  repondo = false
  // Quem saltou para outra tela no instante em que a janela se fechava tem de lá chegar.
  const ficou = !!deixada && !daJanela && (evento.state?.idx ?? deixada.em) === deixada.em
  if (!ficou && !reposta) toque = null
  // O roteador não soube desta entrada: para desfazer a volta de quem tem o que salvar, recarregaria a página.
  else evento.stopImmediatePropagation()
  if (ficou && deixada.trocada) history.replaceState(...deixada.trocada)
  if (retirando) {
    acabarDeRetirar()
    marcarSeHa()
  } else if (daJanela) {
    entrarNaMarca()
    if (reposta) setTimeout(retirarMarca)
  } else if (deixada) {
    if (ficou) fecharADeCima()
    addEventListener('click', marcarSeHa, { once: true })
  }
}

function fecharADeCima(): void {
  const em = lugar()
  const deCima = abertasAqui().at(-1)
  repondo = true
  if (perguntasAbertas().length) recusarPerguntas()
  else if (deCima) deCima()
  // A janela levou a outra tela, de que já se voltou: não há o que fechar, e o voltar é da tela.
  else history.back()
  setTimeout(repor, 0, em)
}

/** Onde se estava no último toque; nulo para quem chegou pelo voltar e ainda não tocou em nada. */
let toque: { em: unknown; tela: string } | null | undefined

const anotarToque = (): void => {
  toque = { em: lugar(), tela: location.pathname }
}

/** A janela que está no endereço, e que o toque pôs lá: o voltar já a fecha, e tira-a de lá. */
const abriuPeloEndereco = (): boolean => toque === null || (toque?.tela === location.pathname && toque.em !== lugar())

/** Antes de o roteador existir: quem ouve primeiro é que lhe pode esconder a volta. */
export function ouvirOVoltar(): void {
  addEventListener('popstate', aoVoltar)
  addEventListener('click', anotarToque, { capture: true })
  // O telefone fechou o navegador com uma janela aberta, e reabriu-o sem ela.
  if (history.state?.janelaDoApp) entrarNaMarca()
}

/** O navegador que nada tem atrás, como o de um aplicativo que o telefone fechou e reabriu, não chega a voltar. */
const ESPERA_DA_VOLTA_MS = 2_000
let espera: ReturnType<typeof setTimeout> | undefined
const idas: { gesto: Gesto; ida: Ida }[] = []

/**
 * O navegador volta daí a um instante. Quem já fosse a outra tela seria levado de volta à da janela: o endereço dela
 * espera, e o roteador já conta com ele no histórico.
 */
function retirar(): void {
  retirando = true
  const daJanela = history.state
  trocarGestos((gesto, ida) => void idas.push({ gesto, ida }))
  Object.defineProperty(history, 'state', {
    configurable: true,
    get: () => (idas.length ? idas.at(-1)!.ida[0] : daJanela),
  })
  espera = setTimeout(() => {
    sairDaMarca()
    const { janelaDoApp: _, ...estado } = daJanela
    idas.unshift({ gesto: 'replaceState', ida: [estado, ''] })
    acabarDeRetirar()
  }, ESPERA_DA_VOLTA_MS)
  history.back()
}

function acabarDeRetirar(): void {
  retirando = false
  clearTimeout(espera)
  for (const { gesto, ida } of idas.splice(0)) history[gesto](...ida)
}

function retirarMarca(): void {
  if (marca && !retirando && !abertasAqui().length) retirar()
}

/** O botão de voltar fecha o que está por cima; devolve o que chamar quando ele se fechar. */
export function voltarFecha(fechar: () => void): () => void {
  abertas.set(fechar, lugar())
  if (!repondo) marcarSeHa()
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

/** Sem `fechar`, o que está aberto não se fecha assim. */
export function useVoltarNestaTela(fechar: (() => void) | undefined): void {
  const aqui = useContext(VoltarFechaJanelas)
  const [peloEndereco] = useState(abriuPeloEndereco)
  useVoltarFechaJanela(aqui && !!fechar && !peloEndereco, () => fechar?.())
}
