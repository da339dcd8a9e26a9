import { SEMPRE, type ValeDesde } from '@nuvem/comum/anteriores'
import { iguais } from '@nuvem/comum/consulta'
import { comoLista } from '@nuvem/comum/valores'
import type { TrabalhoRemoto } from '@/cadastro/tipos'
import { ehDiaIso } from '@/data/calendario/dias'
import { DIAS_DA_SEMANA, diaBr } from '@/data/calendario/textos'
import { comoTexto } from '@/data/texto/basico'

/** Só os campos conhecidos, com o que faltar vazio. */
export function normalizarTrabalhoRemoto(guardado: Partial<TrabalhoRemoto> | null | undefined): TrabalhoRemoto | null {
  if (!guardado) return null
  const { regime } = guardado
  return {
    regime: regime === 'hibrido' || regime === 'integral' ? regime : '',
    diasDaSemana: comoLista<number>(guardado.diasDaSemana),
    de: comoTexto(guardado.de),
    ate: comoTexto(guardado.ate),
    referencia: comoTexto(guardado.referencia),
    presencialEm: comoLista<string>(guardado.presencialEm),
    por: guardado.por ?? null,
    em: comoTexto(guardado.em),
  }
}

export const errosDoTrabalhoRemoto = ({ regime, diasDaSemana, de, ate }: TrabalhoRemoto) => ({
  regime: !regime && 'Escolha o regime.',
  de: !ehDiaIso(de) && 'Diga desde quando.',
  ate: !!ate && ate < de && 'O fim é antes do começo.',
  diasDaSemana: regime === 'hibrido' && !diasDaSemana.length && 'Marque os dias em casa.',
})

const mesmosDiasEmCasa = (um: TrabalhoRemoto, outro: TrabalhoRemoto) =>
  um.regime === outro.regime && (um.regime === 'integral' || iguais(um.diasDaSemana, outro.diasDaSemana))

/**
 * Com outro "Desde", é ele que diz onde acaba o regime de antes. Nulo quando os dias em casa mudaram e nada diz desde quando:
 * pergunta-se, ou os vales que já se deram passavam a contar-se pelos dias de agora.
 */
export function desdeDoRemoto(era: TrabalhoRemoto | null, agora: TrabalhoRemoto): ValeDesde | null {
  if (!era || !ehDiaIso(agora.de)) return SEMPRE
  if (agora.de !== era.de) return agora.de
  return mesmosDiasEmCasa(era, agora) ? SEMPRE : null
}

export function regimeDoTrabalhoRemoto({ regime, diasDaSemana }: TrabalhoRemoto): string {
  if (regime === 'integral') return 'integral'
  const dias = diasDaSemana.map(dia => DIAS_DA_SEMANA[dia]?.slice(0, 3)).filter(Boolean)
  return `híbrido (${dias.join(', ') || 'sem dias'})`
}

export function resumoDoTrabalhoRemoto(remoto: TrabalhoRemoto | null): string {
  if (!remoto) return 'nenhum — todo dia de escala dá VT'
  const ate = remoto.ate && ` até ${diaBr(remoto.ate)}`
  return `${regimeDoTrabalhoRemoto(remoto)}, desde ${diaBr(remoto.de) || '?'}${ate}`
}
