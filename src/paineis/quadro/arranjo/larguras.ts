import type { AlturaDaPeca, LarguraDaPeca } from '../tipos'

export type Aparelho = 'computador' | 'tablet' | 'celular'

/** Da mais estreita à mais larga: quantas das doze colunas em cada aparelho. */
const LARGURAS: Readonly<Record<LarguraDaPeca, { rotulo: string } & Record<Aparelho, number>>> = {
  quarto: { rotulo: 'Um quarto', computador: 3, tablet: 6, celular: 12 },
  terco: { rotulo: 'Um terço', computador: 4, tablet: 6, celular: 12 },
  metade: { rotulo: 'Metade', computador: 6, tablet: 6, celular: 12 },
  'dois-tercos': { rotulo: 'Dois terços', computador: 8, tablet: 12, celular: 12 },
  inteira: { rotulo: 'Inteira', computador: 12, tablet: 12, celular: 12 },
}

export const largurasDaPeca = Object.keys(LARGURAS) as LarguraDaPeca[]
export const rotuloDaLargura = (largura: LarguraDaPeca): string => LARGURAS[largura].rotulo
export const colunasDaPeca = (largura: LarguraDaPeca, aparelho: Aparelho): number => LARGURAS[largura][aparelho]

/** Pela largura que a grade tem, e não a janela: o menu toma uma parte dela. */
export function aparelhoPelaLargura(px: number): Aparelho {
  if (px < 560) return 'celular'
  return px < 900 ? 'tablet' : 'computador'
}

/** Quantas linhas de lista cabem em cada altura fixa. */
export const linhasPorAltura: Readonly<Record<Exclude<AlturaDaPeca, 'auto'>, number>> = { baixa: 2, media: 5, alta: 9 }
