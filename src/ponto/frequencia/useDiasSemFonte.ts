import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { estadoDasLeituras, seTiverAcesso } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { esperaAlguem } from '@/escalas/agenda/carimboDoAlarme'
import { chaveDoDia } from '@/escalas/agenda/celulas'

/** Os dias do mês, de cada pessoa, em que o posto não tinha como confirmar a presença dela, e o DP não disse que faltou. */
export function useDiasSemFonte(mes: Mes) {
  const [de, ate] = [onde('data', '>=', `${mes}-01`), onde('data', '<=', `${mes}-31`)]
  // Sem a faixa dos dias, que faria o servidor ler todos os turnos do mês: poucos têm o carimbo.
  const turnos = useColecaoConferida('turnos', onde('semFonteDePresenca.em', '>=', `${mes}-01`))
  const ajustes = useColecaoConferida('frequencia_ajustes', de, ate)
  const dias = useMemo((): ReadonlySet<string> => {
    const faltou = new Set(
      ajustes.data.flatMap(um => (um.status === 'falta' ? chaveDoDia(um.funcionarioId, um.data) : [])),
    )
    const semFonte = turnos.data
      .filter(turno => turno.data.startsWith(mes) && esperaAlguem(turno))
      .map(turno => chaveDoDia(turno.funcionarioId, turno.data))
    return new Set(semFonte.filter(dia => !faltou.has(dia)))
  }, [mes, turnos.data, ajustes.data])
  return { dias, estado: estadoDasLeituras(seTiverAcesso(turnos), seTiverAcesso(ajustes)) }
}
