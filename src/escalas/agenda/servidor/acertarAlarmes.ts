import type { Transacao } from '@nuvem/servidor/banco'
import type { Periodo } from '@/data/calendario/dias'
import { type Tolerancias, toleranciasDoPonto } from '@/ponto/frequencia/jornada'
import { daPessoa, porPessoa } from '@/ponto/frequencia/registrosDoPonto'
import type { Ponto } from '@/ponto/tipos'
import { lotacaoEmVigor } from '../../jornada/lotacao'
import type { Lotacao, Turno } from '../../tipos'
import { carimboDoAlarme, esperaAlguem } from '../carimboDoAlarme'
import { type BatidaDaPessoa, entradaDoTurno } from '../entradaDoTurno'
import { inicioDoTurno } from '../turno'

/** Sem a batida que os desfaz, a pessoa também não chegou atrasada. */
const alarmesDe = ({ semComparecimento, semFonteDePresenca = null }: Turno) => ({
  semComparecimento: semComparecimento ? { em: semComparecimento.em } : null,
  semFonteDePresenca,
})

interface Pedido {
  quem: readonly string[]
  /** Os dias dos turnos. */
  periodo: Periodo
  /** As que estas pessoas têm em volta desses dias, já com o que este commit grava ou tira. */
  batidas: readonly (BatidaDaPessoa & Pick<Ponto, 'funcionarioId'>)[]
  agora: number
}

/**
 * O alarme só olha para ontem e hoje: a batida que chega depois, ou se importa, desfá-lo aqui, e se ela sair ele volta. Vai no commit
 * que muda as batidas.
 */
export async function acertarAlarmes(t: Transacao, raiz: string, { quem, periodo, batidas, agora }: Pedido) {
  if (!quem.length) return
  const turnos = await t.buscar<Turno>(`${raiz}/turnos`, {
    filtros: [
      ['funcionarioId', 'in', [...quem]],
      ['data', '>=', periodo.de],
      ['data', '<=', periodo.ate],
    ],
  })
  const aRever = turnos.filter(
    turno => esperaAlguem(turno) && (turno.semComparecimento || turno.semFonteDePresenca || turno.alarmeDesfeito),
  )
  if (!aRever.length) return
  const [escalas, parametros] = await Promise.all([
    t.buscar<Lotacao>(`${raiz}/escalas`, { filtros: [['funcionarioId', 'in', [...porPessoa(aRever).keys()]]] }),
    t.ler<Tolerancias>(`${raiz}/config/dp`),
  ])
  const lotacoes = porPessoa(escalas.filter(lotacaoEmVigor))
  const delas = porPessoa(batidas)
  for (const turno of aRever) {
    const { id, funcionarioId, postoId, alarmeDesfeito, semComparecimento } = turno
    // A que horas chegou pode tê-lo dito uma ronda, que não está entre as batidas.
    const chegouEm = !alarmeDesfeito && semComparecimento?.chegouEm
    const dela = [...daPessoa(delas, funcionarioId), ...(chegouEm ? [{ data: chegouEm }] : [])]
    const inicio = inicioDoTurno(turno)
    const veio = inicio !== null && entradaDoTurno(inicio, dela, postoId) !== null
    if (!veio) {
      if (alarmeDesfeito) t.atualizar(`${raiz}/turnos/${id}`, { ...alarmeDesfeito, alarmeDesfeito: null })
      continue
    }
    const suas = daPessoa(lotacoes, funcionarioId)
    const { faltaMin } = toleranciasDoPonto(suas.find(l => l.postoId === postoId) ?? suas[0] ?? {}, parametros ?? {})
    const carimbo = carimboDoAlarme(turno, { agora, faltaMin, batidas: dela, dispensada: false, temFonte: true })
    if (carimbo) t.atualizar(`${raiz}/turnos/${id}`, { ...carimbo, alarmeDesfeito: alarmeDesfeito ?? alarmesDe(turno) })
  }
}
