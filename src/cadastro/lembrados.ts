import type { CamposLembrados } from '@nuvem/comum/anteriores'

/** Fichas antigas não dizem do vale-alimentação: o que ele era em cada mês é o que o vale-refeição era. */
export const SEGUE_O_VALE_REFEICAO = 'usaVR'

/** O que o governo tem de saber do contrato quando muda, e no dia em que muda. */
export const LEMBRADOS_DO_VINCULO = {
  vinculo: null,
  experienciaDias: null,
  experienciaProrrogacaoDias: null,
  'esocial.categoria': null,
  'esocial.aprendiz': null,
}

/** O que a folha, o ponto, os benefícios e o governo leem da ficha como era num dia que passou. */
export const LEMBRADOS_DA_FICHA = {
  porDia: {
    ...LEMBRADOS_DO_VINCULO,
    insalubridadePct: 0,
    adicionalPericulosidade: false,
    opcaoAdicional: null,
  },
  porMes: {
    usaVT: null,
    usaVR: false,
    usaVA: SEGUE_O_VALE_REFEICAO,
    'valeTransporte.trechos': null,
    'valeTransporte.diasMesOverride': null,
    beneficioExcecao: null,
    descontoDoDiaDaPessoa: null,
    dependentesIrrf: null,
    pensaoAlimenticiaCentavos: 0,
  },
} satisfies CamposLembrados
