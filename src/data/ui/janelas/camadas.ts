import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { useVoltarNestaTela } from './voltarFechaJanela'

/** Janelas e gavetas abertas, na ordem em que abriram: só a de cima responde ao teclado. */
const abertas: symbol[] = []

export const FOCAVEIS =
  'a[href], button:not(:disabled), input:not(:disabled), select:not(:disabled), textarea:not(:disabled), summary, [tabindex]'

export const estaDesenhado = (elemento: Element) => elemento.getClientRects().length > 0

export const focaveis = (painel: HTMLElement): HTMLElement[] =>
  [...painel.querySelectorAll<HTMLElement>(FOCAVEIS)].filter(
    elemento =>
      elemento.getAttribute('tabindex') !== '-1' && (estaDesenhado(elemento) || elemento === document.activeElement),
  )

const corpoDe = (painel: HTMLElement | null) => painel?.querySelector<HTMLElement>('[data-corpo-da-janela]')
const tituloDe = (painel: HTMLElement | null) => painel?.querySelector<HTMLElement>('[data-titulo-da-janela]')

/**
 * Onde só há o que ler, as setas e as teclas de página não rolariam nada: o Tab passa a parar no próprio texto. No resto, sem
 * dizer que não, o Firefox também pararia, calado, em tudo o que rola.
 */
function pararNoTextoQueRola(painel: HTMLElement): void {
  const corpo = corpoDe(painel)
  if (!corpo) return
  const soSeLe = !focaveis(corpo).length && corpo.scrollHeight > corpo.clientHeight
  corpo.tabIndex = soSeLe ? 0 : -1
  // Um clique ao lado dos campos também lhe dá o foco.
  corpo.style.outline = soSeLe ? '' : 'none'
}

/** O que se preenche, se percorre ou só se vê: dito de uma vez, não se entenderia. No celular, a tabela é uma lista de cartões. */
const MAIS_QUE_TEXTO =
  'input, select, textarea, [role=combobox], table, li.cartao, canvas, img, video, iframe, svg:not([aria-hidden=true])'

let descritas = 0

/**
 * De uma janela que se abre, o leitor de tela só diz o título e o que a descreve: a linha ao lado dele, e o que ela pergunta ou
 * avisa. Um formulário lê-se campo a campo, e uma gaveta, quando se anda por ela.
 */
function descrever(painel: HTMLElement): void {
  const corpo = corpoDe(painel)
  if (!corpo) return
  const soTexto = !corpo.querySelector(MAIS_QUE_TEXTO)
  const marcados = [...painel.querySelectorAll('[data-descreve-a-janela]')]
  const dizem = marcados.filter(elemento => !corpo.contains(elemento))
  if (!painel.matches('[data-painel-lateral]'))
    dizem.push(...(soTexto ? [corpo] : marcados.filter(elemento => corpo.contains(elemento))))
  for (const elemento of dizem) elemento.id ||= `descreve-${++descritas}`
  if (dizem.length) painel.setAttribute('aria-describedby', dizem.map(({ id }) => id).join(' '))
  else painel.removeAttribute('aria-describedby')
}

/** Faz o Tab dar a volta dentro do painel. */
function manterFocoDentro(painel: HTMLElement, evento: KeyboardEvent): void {
  const lista = focaveis(painel)
  const primeiro = lista[0]
  const ultimo = lista.at(-1)
  if (!primeiro || !ultimo) return
  const atual = document.activeElement
  const borda = evento.shiftKey ? primeiro : ultimo
  if (atual !== borda && painel.contains(atual)) return
  evento.preventDefault()
  ;(evento.shiftKey ? ultimo : primeiro).focus()
}

/** Quem trata do próprio foco, ao abrir ou a cada passo, já o fez. */
const ESPERA_DO_FOCO_MS = 60

/** Chama `conferir` daqui a um instante, e um instante depois de cada mudança no painel; responde como parar. */
export function aoMudar(painel: HTMLElement, conferir: () => void): () => void {
  let relogio: ReturnType<typeof setTimeout> | undefined
  const esperar = () => {
    relogio ??= setTimeout(() => {
      relogio = undefined
      conferir()
    }, ESPERA_DO_FOCO_MS)
  }
  const mudando = new MutationObserver(esperar)
  mudando.observe(painel, { subtree: true, childList: true })
  esperar()
  return () => {
    clearTimeout(relogio)
    mudando.disconnect()
  }
}

/**
 * Enquanto o painel é o de cima, prende nele o Tab e entrega o Escape a quem o quiser. Num telefone não há Escape: o que ele fecharia,
 * fecha o botão de voltar.
 */
export function useCamada(painel: RefObject<HTMLElement | null>, aoEscapar?: () => void): void {
  const [camada] = useState(() => Symbol())
  const ultimoFoco = useRef<{ em: Element; regiao: HTMLElement | null; seguintes: HTMLElement[] }>(null)
  const ehADeCima = () => abertas.at(-1) === camada
  useVoltarNestaTela(aoEscapar && (() => ehADeCima() && aoEscapar()))

  // Antes que o foco entre, e também num formulário que chega depois: é ao entrar que a janela se ouve.
  useLayoutEffect(() => {
    const janela = painel.current
    if (!janela) return
    descrever(janela)
    const mudando = new MutationObserver(() => descrever(janela))
    mudando.observe(janela, { subtree: true, childList: true })
    return () => mudando.disconnect()
  }, [painel])

  const aoFocar = useEffectEvent(({ target }: FocusEvent) => {
    if (!(target instanceof HTMLElement) || !painel.current?.contains(target)) return
    const lista = focaveis(target.closest<HTMLElement>('[data-corpo-da-janela]') ?? painel.current)
    ultimoFoco.current = {
      em: target,
      regiao: target.closest<HTMLElement>('section[tabindex="-1"]'),
      seguintes: lista.slice(lista.indexOf(target) + 1),
    }
  })

  const sumiuComOFoco = () => document.activeElement === document.body && ultimoFoco.current?.em.isConnected === false

  /** A linha removida leva embora o botão que a removeu: o Tab segue do lugar em que ele estava. */
  const lugarDeQuemSumiu = () =>
    sumiuComOFoco() ? ultimoFoco.current?.seguintes.find(elemento => elemento.isConnected) : undefined

  /** A região em que estava quem sumiu, se o passo que lá começa tem nome: é ele que se quer ouvir, e não outra vez o título. */
  const passoDeQuemSumiu = () => {
    const regiao = ultimoFoco.current?.regiao
    return regiao?.isConnected && regiao.getAttribute('aria-label') ? regiao : null
  }

  const conferir = useEffectEvent(() => {
    if (!painel.current || !ehADeCima()) return
    pararNoTextoQueRola(painel.current)
    // O passo seguinte levou embora o botão que o pediu e tudo o que vinha depois: sem foco, o leitor de tela se calaria.
    if (sumiuComOFoco() && !lugarDeQuemSumiu())
      (passoDeQuemSumiu() ?? tituloDe(painel.current) ?? painel.current).focus({ preventScroll: true })
  })
  useEffect(() => (painel.current ? aoMudar(painel.current, () => conferir()) : undefined), [painel])

  const aoTeclar = useEffectEvent((evento: KeyboardEvent) => {
    if (!ehADeCima()) return
    if (evento.key === 'Escape') aoEscapar?.()
    if (evento.key !== 'Tab' || !painel.current) return
    pararNoTextoQueRola(painel.current)
    const seguinte = lugarDeQuemSumiu()
    if (!seguinte) return manterFocoDentro(painel.current, evento)
    evento.preventDefault()
    seguinte.focus()
  })

  useEffect(() => {
    const ouvir = (evento: KeyboardEvent) => aoTeclar(evento)
    const anotar = (evento: FocusEvent) => aoFocar(evento)
    abertas.push(camada)
    document.addEventListener('keydown', ouvir)
    document.addEventListener('focusin', anotar)
    return () => {
      abertas.splice(abertas.indexOf(camada), 1)
      document.removeEventListener('keydown', ouvir)
      document.removeEventListener('focusin', anotar)
    }
  }, [camada])
}

/** O que se marca, o que só se lê, e o que preenche os outros campos por quem tem um papel à mão. */
const SEM_ESCREVER =
  '[type=checkbox], [type=radio], [type=file], [type=range], [type=color], [readonly], [data-preenche-por-voce] *'
const DE_ESCREVER = 'input, textarea, select, button[role=combobox]'

/** O primeiro campo vazio que está à vista ou, sem nenhum, nulo; onde não há o que preencher, indefinido. */
function primeiroCampoVazio(corpo: HTMLElement): HTMLElement | null | undefined {
  const campos = focaveis(corpo).filter(campo => campo.matches(DE_ESCREVER) && !campo.matches(SEM_ESCREVER))
  const pe = corpo.getBoundingClientRect().bottom
  const vazio = (campo: HTMLElement) => !(campo as HTMLInputElement).value && campo.getBoundingClientRect().bottom <= pe
  return campos.length ? (campos.find(vazio) ?? null) : undefined
}

/**
 * Quem abre um formulário começa logo a escrever: o foco vai ao primeiro campo vazio. Com o dedo, ou com tudo preenchido,
 * fica no título: o teclado do telefone não cobre a janela, e um Enter não a fecha. Onde só se lê, vai para `semCampos`;
 * sem ele, para o título, se foi pelo teclado que se abriu, e a ninguém tira o mouse do lugar.
 */
export function useFocoAoAbrir(painel: RefObject<HTMLElement | null>, semCampos?: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const corpo = corpoDe(painel.current)
    const titulo = tituloDe(painel.current)
    let deixadoEm = document.activeElement
    if (!corpo || painel.current?.contains(deixadoEm)) return
    const peloTeclado = deixadoEm?.matches(':focus-visible')

    // O formulário que espera pelos dados chega depois da janela.
    const chegando = new MutationObserver(() => focar())
    function focar() {
      // Quem já foi a um campo da janela, ou à lista que ele abriu por cima dela, não perde o lugar.
      if (document.activeElement !== deixadoEm) return chegando.disconnect()
      const campo = primeiroCampoVazio(corpo!)
      if (campo === undefined) {
        if (semCampos) semCampos.current?.focus()
        else if (peloTeclado) titulo?.focus()
        deixadoEm = document.activeElement
        return
      }
      chegando.disconnect()
      const comDedo = window.matchMedia?.('(pointer: coarse)').matches
      const alvo = (!comDedo && campo) || titulo
      alvo?.focus({ preventScroll: true })
    }

    const relogio = setTimeout(() => {
      if (document.activeElement === document.body) deixadoEm = document.body
      chegando.observe(corpo, { subtree: true, childList: true })
      focar()
    }, ESPERA_DO_FOCO_MS)
    return () => {
      clearTimeout(relogio)
      chegando.disconnect()
    }
  }, [painel, semCampos])
}

/** Quando o painel some com o foco, este volta para onde estava antes dele; quem já foi para outro campo fica lá. */
export function useFocoDeVolta(querDeVolta: () => boolean = () => true): void {
  // Lido ao montar: um campo com autoFocus já terá levado o foco quando os efeitos rodarem.
  const [antes] = useState(() => document.activeElement)
  const devolver = useEffectEvent(() => {
    const semFoco = !document.activeElement || document.activeElement === document.body
    if (semFoco && antes instanceof HTMLElement && antes.isConnected && querDeVolta()) antes.focus()
  })
  // Logo que some: numa máquina ocupada, um efeito comum espera tanto que `vigiarFocoPerdido` já o teria levado a outro lugar.
  useLayoutEffect(() => () => queueMicrotask(() => devolver()), [])
  // Antes dos efeitos de quem se abre em vez dele: a janela seguinte parte de onde o foco está.
  useEffect(() => () => devolver(), [])
}
