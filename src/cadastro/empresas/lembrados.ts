import type { CamposLembrados } from '@nuvem/comum/anteriores'

/** O que a folha, o governo e a projeção dos tributos leem da empresa como era em cada mês, e até quando ela trabalhou. */
export const LEMBRADOS_DA_EMPRESA = {
  porDia: { ativo: true },
  porMes: {
    regimeTributario: null,
    anexoSimples: null,
    simplesPct: null,
    issPct: null,
    encargos: null,
    cnaePreponderante: null,
    fap: null,
    'esocial.classTrib': null,
    'esocial.natJurid': null,
    'esocial.indCoop': null,
    'esocial.indConstr': null,
    'esocial.indDesFolha': null,
    'esocial.indOptRegEletron': null,
    'esocial.fpas': null,
    'esocial.codTercs': null,
    'esocial.fapForaDaBase': null,
    'esocial.planoDeSaude': null,
    'reinf.classTrib': null,
    'reinf.obrigadaEcd': null,
    'reinf.optanteCprb': null,
  },
  porPartes: { encargos: '' },
} satisfies CamposLembrados
