import type { TrabalhoRemoto } from '@/cadastro/tipos'
import { type Dia, diaDaSemana, ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'

const RT = 'Trabalho remoto na ficha'
const NENHUM_DIA = 'nenhum dia de VT foi tirado por home office.'

function problemaNoRegistro({ regime, diasDaSemana, de, ate }: TrabalhoRemoto): string | null {
  if (regime !== 'hibrido' && regime !== 'integral')
    return `o regime "${regime}" não é híbrido nem integral — ${NENHUM_DIA}`
  if (!ehDiaIso(de)) return `sem a data de início válida ("${de}") — ${NENHUM_DIA} Preencha o "desde" do aditivo.`
  if (ate && !ehDiaIso(ate)) return `a data final "${ate}" não é uma data — ${NENHUM_DIA}`
  if (ate && ate < de) return `termina (${diaBr(ate)}) antes de começar (${diaBr(de)}) — ${NENHUM_DIA}`
  if (regime !== 'hibrido') return null
  if (!diasDaSemana?.length) return `híbrido sem os dias da semana marcados — ${NENHUM_DIA}`
  const estranho = diasDaSemana.find(dia => !Number.isInteger(dia) || dia < 0 || dia > 6)
  return estranho === undefined
    ? null
    : `dia da semana "${estranho}" não existe (0 = domingo … 6 = sábado) — ${NENHUM_DIA}`
}

/** Um registro que não se entende não tira vale de ninguém: diz o que tem e fica de fora. */
export function lerTrabalhoRemoto(
  registro: TrabalhoRemoto | null | undefined,
  avisos: string[],
): TrabalhoRemoto | null {
  if (!registro) return null
  const problema = problemaNoRegistro(registro)
  if (problema) avisos.push(`${RT}: ${problema}`)
  return problema ? null : registro
}

export const ehDiaRemoto = (remoto: TrabalhoRemoto | null, dia: Dia): boolean =>
  remoto !== null &&
  dia >= remoto.de &&
  (!remoto.ate || dia <= remoto.ate) &&
  !remoto.presencialEm?.includes(dia) &&
  (remoto.regime === 'integral' || remoto.diasDaSemana.includes(diaDaSemana(dia)))
