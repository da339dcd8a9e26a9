import type { CamposLembrados } from '@nuvem/comum/anteriores'

/**
 * O que a conta de um mês lê dos parâmetros como era nele, e o que vale em branco: o salário mínimo muda em janeiro, com
 * dezembro ainda por fechar ou por refazer.
 */
export const LEMBRADOS_DOS_PARAMETROS = {
  porMes: {
    'risco.baseInsalubridade': 'minimo-nacional',
    'risco.salarioMinimoCentavos': 0,
    'risco.salarioMinimoEstadualCentavos': null,
    'risco.baseInsalubridadeFixaCentavos': null,
    'risco.percentualPericulosidade': 30,
    'risco.basePericulosidade': 'salario',
    'risco.cumulacao': 'um',
    'salarioFamilia.tetoCentavos': 0,
    'salarioFamilia.cotaCentavos': 0,
    'noturno.percentual': 20,
    'noturno.inicioMin': 22 * 60,
    'noturno.fimMin': 5 * 60,
    'noturno.horaReduzida': true,
    'noturno.divisorHoras': 220,
    'horaExtra.percentualComum': 50,
    'horaExtra.percentualDomingoFeriado': 100,
    'horaExtra.divisorHoras': 220,
    'horaExtra.pagarDsr': true,
    'horaExtra.regra12x36': true,
    vtDescontoPct: 6,
    integracoesVT: false,
    tetoVtProporcionalPorEmpresa: false,
  },
  porPartes: { integracoesVT: 'id', tetoVtProporcionalPorEmpresa: '' },
  valeSemExistir: true,
} satisfies CamposLembrados
