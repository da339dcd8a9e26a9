import { noIntervalo } from '@/data/texto/numeros'
import type { CampoDeAssinatura, TipoDeCampo } from '../tipos'
import { type Caixa, dentroDaPagina, TAMANHO_DO_CAMPO } from './medidas'

/** Em pixels da tela, como a página está desenhada. */
export interface TamanhoDaPagina {
  w: number
  h: number
}

const MENOR_CAMPO = { w: 0.03, h: 0.012 }

export const caixaEmPixels = ({ x, y, w, h }: Caixa, pagina: TamanhoDaPagina) => ({
  left: x * pagina.w,
  top: y * pagina.h,
  width: w * pagina.w,
  height: h * pagina.h,
})

/** Uma mudança a partir do campo como estava quando o gesto começou, e não do último passo: assim nada se acumula. */
export type MudancaDoCampo = (
  noInicio: CampoDeAssinatura,
  dx: number,
  dy: number,
  pagina: TamanhoDaPagina,
) => CampoDeAssinatura

export const moverCampo: MudancaDoCampo = (noInicio, dx, dy, pagina) =>
  dentroDaPagina({ ...noInicio, x: noInicio.x + dx / pagina.w, y: noInicio.y + dy / pagina.h })

const esticar = (tamanho: number, mais: number, menor: number, ateABorda: number): number =>
  noIntervalo(tamanho + mais, Math.min(menor, tamanho), Math.max(ateABorda, tamanho))

export const redimensionarCampo: MudancaDoCampo = (noInicio, dx, dy, pagina) => ({
  ...noInicio,
  w: esticar(noInicio.w, dx / pagina.w, MENOR_CAMPO.w, 1 - noInicio.x),
  h: esticar(noInicio.h, dy / pagina.h, MENOR_CAMPO.h, 1 - noInicio.y),
})

/** O campo nasce com o meio no ponto em que se tocou. */
export function caixaNoPonto(tipo: TipoDeCampo, x: number, y: number, pagina: TamanhoDaPagina): Caixa {
  const { w, h } = TAMANHO_DO_CAMPO[tipo]
  return dentroDaPagina({ x: x / pagina.w - w / 2, y: y / pagina.h - h / 2, w, h })
}

export interface CorDaPessoa {
  borda: string
  texto: string
  claro: string
}

/** O ângulo que nunca volta ao mesmo matiz: vinte pessoas, vinte cores. */
const ANGULO_DE_OURO = 137.5
const PRIMEIRO_MATIZ = 262

export function corDaPessoa(posicao: number): CorDaPessoa {
  const matiz = Math.round((PRIMEIRO_MATIZ + posicao * ANGULO_DE_OURO) % 360)
  return {
    borda: `oklch(0.55 0.16 ${matiz})`,
    texto: `oklch(0.42 0.13 ${matiz})`,
    claro: `oklch(0.7 0.15 ${matiz} / 0.2)`,
  }
}

export const SEM_PESSOA: CorDaPessoa = { borda: '#64748b', texto: '#334155', claro: 'rgb(148 163 184 / 0.2)' }
