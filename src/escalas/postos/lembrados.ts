import type { CamposLembrados } from '@nuvem/comum/anteriores'

/** O que a folha, o ponto, os vales e a medição leem do posto como era num dia que passou. */
export const LEMBRADOS_DO_POSTO = {
  porDia: {
    clienteId: null,
    contratoId: null,
    status: 'Ativo',
    uf: null,
    municipio: null,
    fechaNoFeriado: false,
    convencoes: null,
  },
  porMes: {
    refeitorioDoTomador: null,
    valeMesmoComRefeitorio: false,
    valeAcimaDaConvencao: null,
    descontoDoDiaPeloContrato: null,
  },
  porPartes: { convencoes: '' },
} satisfies CamposLembrados

/** Também quanta gente o cliente comprou, que muda com o contrato: é por ela que se mede o mês que passou. */
export const TUDO_O_QUE_O_POSTO_LEMBRA = {
  ...LEMBRADOS_DO_POSTO,
  porDia: { ...LEMBRADOS_DO_POSTO.porDia, previstos: null },
} satisfies CamposLembrados
