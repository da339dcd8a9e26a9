import { noIntervalo } from '@/data/texto/numeros'
import type { CampoDeAssinatura, TipoDeCampo } from '../tipos'

/** Em frações da página como se vê, a partir do canto de cima à esquerda. */
export type Caixa = Pick<CampoDeAssinatura, 'x' | 'y' | 'w' | 'h'>

/** O tamanho com que um campo nasce; o de assinatura cabe no lugar que os papéis do sistema reservam. */
export const TAMANHO_DO_CAMPO: Readonly<Record<TipoDeCampo, Readonly<Pick<Caixa, 'w' | 'h'>>>> = {
  assinatura: { w: 0.28, h: 0.05 },
  visto: { w: 0.12, h: 0.04 },
  nome: { w: 0.3, h: 0.025 },
  data: { w: 0.15, h: 0.025 },
  cpf: { w: 0.18, h: 0.025 },
  texto: { w: 0.25, h: 0.025 },
}

/** O que sai pela borda volta para dentro, sem encolher; só encolhe o que é maior que a página. */
export function dentroDaPagina<T extends Caixa>(caixa: T): T {
  const w = Math.min(caixa.w, 1)
  const h = Math.min(caixa.h, 1)
  return { ...caixa, w, h, x: noIntervalo(caixa.x, 0, 1 - w), y: noIntervalo(caixa.y, 0, 1 - h) }
}

const QUASE_O_MESMO = 0.01

export const quaseNoMesmoLugar = (a: Caixa, b: Caixa): boolean =>
  Math.abs(a.x - b.x) < QUASE_O_MESMO && Math.abs(a.y - b.y) < QUASE_O_MESMO

/** O mesmo pedido à mesma pessoa, no mesmo lugar: quem escolhe o arquivo duas vezes não quer dois campos. */
export const repeteOCampo = (a: CampoDeAssinatura, b: CampoDeAssinatura): boolean =>
  a.documentoId === b.documentoId &&
  a.pagina === b.pagina &&
  a.tipo === b.tipo &&
  a.signatarioId === b.signatarioId &&
  quaseNoMesmoLugar(a, b)
