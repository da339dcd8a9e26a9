/*
 * Turns the notice settings into text for the form, checks that text and turns it back into
 * numbers. The last step checks nothing itself, so errosDosAvisos has to give no message before
 * it.
 */
import type { ConfigDaFrota } from '../tipos'
import { inteiroNaFaixa } from './mensal'

/** Enquanto se digitam, são texto. */
export const formularioDosAvisos = ({
  vencimentos,
  toleranciaConsumoPct,
}: Pick<ConfigDaFrota, 'vencimentos' | 'toleranciaConsumoPct'>) => ({
  dias: `${vencimentos.dias}`,
  km: `${vencimentos.km}`,
  toleranciaConsumoPct: `${toleranciaConsumoPct}`,
})
export type FormularioDosAvisos = ReturnType<typeof formularioDosAvisos>

/**
 * Both ends of a range are accepted: for the days, 1 and 120 pass, 0 and 121 do not.
 */
export const errosDosAvisos = ({ dias, km, toleranciaConsumoPct }: FormularioDosAvisos) => ({
  dias: !inteiroNaFaixa(dias, 1, 120) && 'O aviso dos vencimentos vai de 1 a 120 dias.',
  km: !inteiroNaFaixa(km, 100, 20_000) && 'O aviso dos serviços vai de 100 a 20.000 km.',
  toleranciaConsumoPct: !inteiroNaFaixa(toleranciaConsumoPct, 0, 60) && 'A tolerância do consumo vai de 0 a 60%.',
})

/**
 * An empty field would become 0 here, since Number('') is 0.
 */
export const avisosAGravar = ({ dias, km, toleranciaConsumoPct }: FormularioDosAvisos) => ({
  vencimentos: { dias: Number(dias), km: Number(km) },
  toleranciaConsumoPct: Number(toleranciaConsumoPct),
})
