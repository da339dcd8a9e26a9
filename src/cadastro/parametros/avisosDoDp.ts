/** Com quantos dias de antecedência o DP é avisado de cada prazo, e até onde a empresa pode mudar isso. */
export const AVISOS_DO_DP = [
  {
    campo: 'avisoFerias',
    constanteNoServidor: 'AVISO_FERIAS',
    rotulo: 'Férias — prazo para conceder',
    custo:
      'Passar do período concessivo obriga a pagar as férias EM DOBRO (CLT art. 137). É o prazo mais caro desta lista, e o que precisa de mais antecedência: remanejar a escala de quem vai sair leva semanas.',
    padrao: 60,
    minimo: 15,
    maximo: 180,
  },
  {
    campo: 'avisoAso',
    constanteNoServidor: 'AVISO_ASO',
    rotulo: 'Exame ocupacional (ASO)',
    custo:
      'Sem ASO válido a pessoa não pode trabalhar, e o exame leva dias para agendar. Prazo curto demais deixa gente parada no posto.',
    padrao: 30,
    minimo: 7,
    maximo: 120,
  },
  {
    campo: 'avisoExperiencia',
    constanteNoServidor: 'AVISO_EXPERIENCIA',
    rotulo: 'Fim do contrato de experiência',
    custo:
      'Deixar passar transforma o contrato em prazo indeterminado sozinho — e aí a dispensa passa a custar aviso prévio e multa do FGTS.',
    padrao: 15,
    minimo: 5,
    maximo: 60,
  },
  {
    campo: 'avisoDecimo',
    constanteNoServidor: 'AVISO_DECIMO',
    rotulo: '13º salário',
    custo:
      'A 1ª parcela vence em 30/11 e a 2ª em 20/12. Atraso é multa, e a 2ª cai em cima do recesso — quem se programa tarde paga no sufoco.',
    padrao: 20,
    minimo: 5,
    maximo: 90,
  },
  {
    campo: 'avisoPagamentoFerias',
    constanteNoServidor: 'AVISO_PAGAMENTO_FERIAS',
    rotulo: 'Férias — prazo para pagar',
    custo:
      'O pagamento tem de sair até 2 dias antes do início (CLT art. 145). Aqui a antecedência é curta de propósito: o prazo em si é curto.',
    padrao: 5,
    minimo: 2,
    maximo: 30,
  },
] as const

/**
 * Derived from the list, so adding a notice there extends this union and, through it, the optional
 * fields of ParametrosDoDp.
 */
export type CampoDoAviso = (typeof AVISOS_DO_DP)[number]['campo']

/**
 * Values are unknown because they come from a stored document; diasDoAvisoDoDp does the conversion
 * and the range check.
 */
type DiasGuardados = Readonly<Partial<Record<CampoDoAviso, unknown>>>

/** O que a empresa guardou fora dos limites não vale: fica o padrão. */
export function diasDoAvisoDoDp(parametros: DiasGuardados, campo: CampoDoAviso): number {
  const aviso = AVISOS_DO_DP.find(outro => outro.campo === campo)
  // Typed callers always find their field; the zero covers a name that got past the type check.
  if (!aviso) return 0
  // An absent field becomes NaN and a null becomes 0. NaN fails both comparisons below and 0 is
  // under every minimum, so both end in the default.
  const dias = Math.round(Number(parametros[campo]))
  // Limits are inclusive and apply after rounding. For avisoFerias (15 to 180, default 60), 14.6
  // rounds to 15 and is kept, while 200 gives 60 rather than being cut to 180.
  return dias >= aviso.minimo && dias <= aviso.maximo ? dias : aviso.padrao
}

/**
 * Compares the number of days in effect, not the stored one: a value outside the limits falls back
 * to the default and is therefore not listed, nor is a stored value equal to the default.
 */
export const avisosDoDpForaDoPadrao = (parametros: DiasGuardados) =>
  AVISOS_DO_DP.map(({ campo, rotulo, padrao }) => ({
    campo,
    rotulo,
    dias: diasDoAvisoDoDp(parametros, campo),
    padrao,
  })).filter(({ dias, padrao }) => dias !== padrao)
