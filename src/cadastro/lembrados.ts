import type { CamposLembrados } from '@nuvem/comum/anteriores'

/** O que a folha, o ponto, os benefícios e o governo leem da ficha como era num dia que passou. */
export const LEMBRADOS_DA_FICHA = {
  porDia: {
    vinculo: null,
    experienciaDias: null,
    experienciaProrrogacaoDias: null,
    'esocial.categoria': null,
    'esocial.aprendiz': null,
    insalubridadePct: 0,
    adicionalPericulosidade: false,
    opcaoAdicional: null,
  },
  porMes: {
    usaVT: null,
    usaVR: false,
    usaVA: null,
    'valeTransporte.trechos': null,
    'valeTransporte.diasMesOverride': null,
    beneficioExcecao: null,
    descontoDoDiaDaPessoa: null,
    dependentesIrrf: null,
    pensaoAlimenticiaCentavos: 0,
  },
} satisfies CamposLembrados
