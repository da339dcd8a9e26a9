import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaEMes } from '@/data/calendario/textos'
import { folgaNaData, jornadaNaData } from '../jornada/jornadaPorData'
import type { Lotacao } from '../tipos'
import { conferirTurno } from './conflitoDaNoite'
import { turnosDaPessoa } from './historicoDaEscala'
import { horarioDaJornada } from './periodosDeTrabalho'

/** No dia em que estava de folga a pessoa pode ter ido cobrir outro posto: de volta à escala, ficaria nos dois. */
export async function motivoParaNaoVoltar(antes: Lotacao, depois: Lotacao, dias: readonly Dia[]) {
  for (const dataISO of dias.filter(dia => folgaNaData(antes, dia) && !folgaNaData(depois, dia))) {
    const { funcionarioId, funcionarioNome, postoId } = depois
    const turnos = await turnosDaPessoa(funcionarioId, somarDias(dataISO, -1), somarDias(dataISO, 1))
    const horario = horarioDaJornada(jornadaNaData(depois, dataISO))
    const { bloqueios } = conferirTurno({ dataISO, horario, postoId, escalas: [], turnos })
    if (bloqueios.length)
      return `${funcionarioNome || 'A pessoa'} já está escalada em outro posto no horário dela de ${diaEMes(dataISO)} — tire-a de lá antes.`
  }
  return null
}
