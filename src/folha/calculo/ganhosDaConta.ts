export const GANHOS_PELOS_DIAS = ['salarioBase', 'periculosidade', 'insalubridade'] as const

/**
 * O que a conta do mês paga, cada ganho num campo do resultado. Um nome a mais não compila enquanto a conta não lhe der um valor e o
 * contracheque uma linha.
 */
export const GANHOS_DA_CONTA = [
  ...GANHOS_PELOS_DIAS,
  'adicionalNoturno',
  // Sem o DSR; inclui a parte de domingo e feriado.
  'horaExtra',
  'dsrHoraExtra',
  'diferencaDeFerias',
] as const

/** Com as gratificações que contam como salário: o resultado traz a soma delas, e quem as paga são os lançamentos. */
export const SEGUEM_OS_DIAS = [...GANHOS_PELOS_DIAS, 'gratificacao'] as const

export type GanhoDaConta = (typeof GANHOS_DA_CONTA)[number]
export type SegueOsDias = (typeof SEGUEM_OS_DIAS)[number]
