/*
 * Builds what the map shows for a person, a stop or the end of a route: a pill-shaped icon as an
 * HTML string and a popup as DOM nodes. Signal age is measured against the time passed in, so
 * colours and minutes are only as fresh as the last call.
 */
import type { DivIconOptions } from 'leaflet'
import type { PosicaoAoVivo } from '@/comunicacao/posicao/posicaoAoVivo'
import { minutosParadoDaPosicao } from '@/data/mapa/posicao'
import { escaparHtml } from '@/data/papel/html'
import { iniciais } from '@/data/texto/iniciais'
import { type Bateria, type Frescor, frescorDa, minutosSemSinal } from '../situacaoDaPosicao'

export const COR_DO_FRESCOR: Record<Frescor, string> = { agora: '#15803d', 'ha-pouco': '#b45309', parada: '#b91c1c' }

const BATERIA_BAIXA = 20

/**
 * The zero icon size pins the element to the map point, and the translate centres the pill on it
 * whatever the label's width. Only rotulo is escaped; cor and estilo enter the style attribute as
 * given, and the callers here pass constants.
 */
export const pilula = (rotulo: string, cor: string, estilo = ''): DivIconOptions => ({
  className: '',
  iconSize: [0, 0],
  html:
    '<span style="position:absolute;transform:translate(-50%,-50%);display:grid;place-items:center;min-width:30px;height:30px;' +
    `padding:0 7px;box-sizing:border-box;border:2px solid #fff;border-radius:15px;background:${cor};color:#fff;font-weight:700;` +
    `font-size:12px;white-space:nowrap;box-shadow:0 1px 4px rgb(15 23 42/.45);${estilo}">${escaparHtml(rotulo)}</span>`,
})

export function iconeDaPessoa(posicao: PosicaoAoVivo, agora: number, escolhida: boolean): DivIconOptions {
  const cor = COR_DO_FRESCOR[frescorDa(posicao, agora)]
  return pilula(iniciais(posicao.nome) || '?', cor, escolhida ? 'outline:3px solid #4f46e5' : '')
}

export const iconeDaParada = (rotulo: string): DivIconOptions => pilula(rotulo, '#b45309')
export const iconeDaPonta = (letra: 'A' | 'B'): DivIconOptions => pilula(letra, letra === 'A' ? '#15803d' : '#b91c1c')

/** Os nomes vêm do cadastro: entram no mapa como texto, nunca como HTML. */
export function balao(...linhas: (string | { texto: string; classe: string } | false | null | undefined)[]) {
  const caixa = document.createElement('div')
  for (const linha of linhas) {
    // Skipping falsy entries lets callers write a condition before a text; an empty string leaves
    // no blank row either.
    if (!linha) continue
    const elemento = document.createElement('div')
    elemento.textContent = typeof linha === 'string' ? linha : linha.texto
    if (typeof linha !== 'string') elemento.className = linha.classe
    caixa.append(elemento)
  }
  return caixa
}

function linhaDaBateria(bateria: Bateria | undefined) {
  if (!bateria) return null
  const { nivel, carregando } = bateria
  // Charging wins over a low level: 10% on the charger gets the plain line, while 20% off it
  // already gets the red one.
  if (carregando) return `🔋 ${nivel}% ⚡ carregando`
  return nivel <= BATERIA_BAIXA
    ? { texto: `🔋 ${nivel}% — CARREGAR!`, classe: 'font-semibold text-red-700' }
    : `🔋 ${nivel}%`
}

export function balaoDaPessoa(posicao: PosicaoAoVivo, bateria: Bateria | undefined, agora: number): HTMLElement {
  // Under one minute, the row for time stopped becomes false and balao leaves it out.
  const parado = minutosParadoDaPosicao(posicao)
  return balao(
    { texto: posicao.nome, classe: 'font-semibold' },
    posicao.role,
    `há ${minutosSemSinal(posicao, agora)} min · ±${Math.round(posicao.precisaoM)}m`,
    parado >= 1 && `parado há ${parado} min`,
    linhaDaBateria(bateria),
  )
}
