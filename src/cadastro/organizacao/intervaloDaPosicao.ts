import { useParametrosDP } from '../parametros'
import { PARAMETROS_DO_DP_PADRAO } from '../parametros/padrao'

export const MENOR_INTERVALO = 5
export const MAIOR_INTERVALO = 120
export const INTERVALO_PADRAO = PARAMETROS_DO_DP_PADRAO.intervaloRastreioSeg

/** Um intervalo que o app aceita: o ilegível e o zero valem o padrão, e o resto fica entre os limites. */
export function lerIntervalo(digitado: unknown): number {
  const segundos = Math.round(Number(digitado)) || INTERVALO_PADRAO
  return Math.min(MAIOR_INTERVALO, Math.max(MENOR_INTERVALO, segundos))
}

/** De quanto em quanto tempo o telefone de quem faz uma ronda ou uma rota diz onde está. */
export const useIntervaloDaPosicaoMs = (): number => lerIntervalo(useParametrosDP().config.intervaloRastreioSeg) * 1000

interface DescricaoDoIntervalo {
  ate: number
  cor: string
  titulo: string
  texto: string
}

const DESCRICOES: readonly DescricaoDoIntervalo[] = [
  {
    ate: 8,
    cor: 'border-red-200 bg-red-50 text-red-950',
    titulo: 'quase ao vivo',
    texto: 'O mapa acompanha cada esquina, mas a bateria acaba antes do fim do turno. Use por pouco tempo.',
  },
  {
    ate: 30,
    cor: 'border-emerald-200 bg-emerald-50 text-emerald-950',
    titulo: 'equilibrado',
    texto: 'O mapa acompanha a rota, e a bateria aguenta o turno inteiro.',
  },
  {
    ate: Number.POSITIVE_INFINITY,
    cor: 'border-sky-200 bg-sky-50 text-sky-950',
    titulo: 'econômico',
    texto: 'Gasta pouca bateria e poucos dados; no mapa a pessoa anda aos saltos.',
  },
]

export const descricaoDoIntervalo = (segundos: number): DescricaoDoIntervalo =>
  DESCRICOES.find(({ ate }) => segundos <= ate)!
