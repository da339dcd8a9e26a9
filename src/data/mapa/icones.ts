/*
 * Builds the Leaflet icon options for the points of an execution and for the person moving along
 * it, as HTML strings with inline styles. Both kinds go through marcador, which draws a centred
 * circle; the tables supply colour, size and symbol. Values outside the tables fall back to a
 * pending point or to a person on foot. The pulse and the name labels also need ESTILO_DA_EXECUCAO
 * on the page, because inline styles cannot define keyframes.
 */
import type { DivIconOptions } from 'leaflet'
import { legivelSobre } from '../ui/cor'

export type EstadoDoPonto = 'feito' | 'incompleto' | 'proximo' | 'pendente'
export type MeioDeTransporte = 'carro' | 'moto' | 'pe'

/**
 * The keyframes name must match the one in PULSO, and the label class the one given to the
 * tooltips; a mismatch would drop the effect without an error.
 */
export const ESTILO_DA_EXECUCAO = `
@keyframes mapaExecPulso {
  from { box-shadow: 0 0 0 0 rgb(245 158 11 / 0.7); }
  to { box-shadow: 0 0 0 12px rgb(245 158 11 / 0); }
}
.leaflet-tooltip.mapa-exec-nome {
  padding: 1px 6px;
  border: 0;
  border-radius: 4px;
  background: rgb(15 23 42 / 0.78);
  box-shadow: none;
  color: #fff;
  font-size: 10px;
  font-weight: 700;
  white-space: nowrap;
}
.leaflet-tooltip.mapa-exec-nome::before { display: none; }
`

const SOMBRA = 'box-shadow:0 1px 4px rgb(15 23 42 / 0.45)'
const PULSO = 'animation:mapaExecPulso 1.6s ease-out infinite'

/**
 * Here lado is the diameter of the circle and letra the font size, both in pixels. Without a
 * simbolo the point shows its number.
 */
interface Desenho {
  cor: string
  lado: number
  letra: number
  efeito: string
  simbolo?: string
}

/**
 * The Record type makes the compiler demand an entry for any state added to EstadoDoPonto.
 */
const DESENHOS: Record<EstadoDoPonto, Desenho> = {
  feito: { cor: '#15803d', lado: 28, letra: 13, efeito: SOMBRA, simbolo: '✓' },
  incompleto: { cor: '#c2410c', lado: 28, letra: 13, efeito: SOMBRA, simbolo: '!' },
  proximo: { cor: '#d97706', lado: 36, letra: 16, efeito: PULSO },
  pendente: { cor: '#64748b', lado: 28, letra: 13, efeito: SOMBRA },
}

/**
 * The anchor is half the side, 18 for a 36 pixel icon, so the centre of the circle lies on the
 * coordinate. The empty className removes the white box Leaflet gives these icons by default.
 */
const marcador = (lado: number, estilo: string, conteudo: string | number): DivIconOptions => ({
  className: '',
  iconSize: [lado, lado],
  iconAnchor: [lado / 2, lado / 2],
  html:
    `<span style="display:flex;align-items:center;justify-content:center;box-sizing:border-box;width:${lado}px;` +
    `height:${lado}px;border-radius:50%;border:2px solid #fff;color:#fff;${estilo}">${conteudo}</span>`,
})

/**
 * Looks only at the table's own keys, so inherited names such as toString are not taken for
 * states.
 */
const ehEstado = (estado: string): estado is EstadoDoPonto => Object.hasOwn(DESENHOS, estado)

/** O marcador de um ponto da ronda; um estado que não se conhece mostra o número em cinza. */
export function iconeDoPonto(numero: number, estado: string): DivIconOptions {
  const { cor, lado, letra, efeito, simbolo } = DESENHOS[ehEstado(estado) ? estado : 'pendente']
  // This colour comes after the white set in marcador, and the later declaration wins, so the text
  // follows the background.
  const estilo = `background:${cor};color:${legivelSobre(cor)};font-weight:700;font-size:${letra}px;${efeito}`
  return marcador(lado, estilo, simbolo ?? numero)
}

const TRACOS: Record<MeioDeTransporte, string> = {
  carro:
    '<path d="M19 17h2c.6 0 1-.4 1-1v-3c0-.9-.7-1.7-1.5-1.9C18.7 10.6 16 10 16 10s-1.3-1.4-2.2-2.3c-.5-.4-1.1-.7-1.8-.7H5c-.6 0-1.1.4-1.4.9l-1.4 2.9A3.7 3.7 0 0 0 2 12v4c0 .6.4 1 1 1h2M9 17h6"/><circle cx="7" cy="17" r="2"/><circle cx="17" cy="17" r="2"/>',
  moto: '<path d="m18 14-1-3M3 9l6 2a2 2 0 0 1 2-2h2a2 2 0 0 1 1.99 1.81M8 17h3a1 1 0 0 0 1-1 6 6 0 0 1 6-6 1 1 0 0 0 1-1v-.75A5 5 0 0 0 17 5"/><circle cx="19" cy="17" r="3"/><circle cx="5" cy="17" r="3"/>',
  pe: '<path d="m17 21-1.774-4.119a2 2 0 0 0-.694-.85l-2.275-1.584a2 2 0 0 1-.74-2.317L13 8M6 21l2.429-1.62a2 2 0 0 0 .788-1.031l.442-1.325M7 12l1.16-2.32a2 2 0 0 1 1.046-.962l1.436-.575A2 2 0 0 1 11.385 8h2.174a2 2 0 0 1 1.897 1.367l.282.847a2 2 0 0 0 1.003 1.156L18 12"/><circle cx="14" cy="4" r="1"/>',
}

/**
 * Accepts unknown because the value may be absent or of another type; such values end up as on
 * foot.
 */
const ehMeio = (meio: unknown): meio is MeioDeTransporte => typeof meio === 'string' && Object.hasOwn(TRACOS, meio)

/** O marcador de quem se move; um meio que não se conhece anda a pé. */
export function iconeDoMovel(meio: unknown): DivIconOptions {
  // The strokes use currentColor, so they take the white text colour that marcador sets on the
  // circle.
  const desenho =
    '<svg width="20" height="20" viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="2" ' +
    `stroke-linecap="round" stroke-linejoin="round" aria-hidden="true">${TRACOS[ehMeio(meio) ? meio : 'pe']}</svg>`
  const halo = 'box-shadow:0 0 0 5px rgb(99 102 241 / 0.3),0 1px 4px rgb(15 23 42 / 0.45)'
  return marcador(36, `background:#4f46e5;${halo}`, desenho)
}
