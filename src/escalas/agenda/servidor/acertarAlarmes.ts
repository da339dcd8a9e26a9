import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { type Periodo, somarDias } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { type Tolerancias, toleranciasDoPonto } from '@/ponto/frequencia/jornada'
import { buscasDoPonto, daPessoa, porPessoa } from '@/ponto/frequencia/registrosDoPonto'
import type { AjusteDeFrequencia, Ponto } from '@/ponto/tipos'
import { lotacaoEmVigor } from '../../jornada/lotacao'
import type { Lotacao, Turno } from '../../tipos'
import { type BatidaNoPosto, presencasPorPessoa, provasDePresenca, type RondaComecada } from '../../valendo/presenca'
import { carimboDoAlarme, esperaAlguem } from '../carimboDoAlarme'
import { ausenciasDaFrequencia, leitorDasAusencias } from '../rotulosDeAusencia'

/** Sem a prova que os desfaz, a pessoa também não chegou atrasada. */
const alarmesDe = ({ semComparecimento, semFonteDePresenca = null }: Turno) => ({
  semComparecimento: semComparecimento ? { ...semComparecimento, chegouEm: null } : null,
  semFonteDePresenca,
})

interface Pedido {
  quem: readonly string[]
  /** Os dias dos turnos. */
  periodo: Periodo
  /** As que estas pessoas têm em volta desses dias, já com o que este commit grava ou tira. */
  batidas: readonly BatidaNoPosto[]
  agora: number
}

async function turnosARever(t: Transacao, raiz: string, { quem, periodo }: Pick<Pedido, 'quem' | 'periodo'>) {
  const turnos = await t.buscar<Turno>(`${raiz}/turnos`, {
    filtros: [
      ['funcionarioId', 'in', [...quem]],
      ['data', '>=', periodo.de],
      ['data', '<=', periodo.ate],
    ],
  })
  return turnos.filter(
    turno => esperaAlguem(turno) && (turno.semComparecimento || turno.semFonteDePresenca || turno.alarmeDesfeito),
  )
}

/**
 * O alarme só olha para ontem e hoje: a batida que chega depois, ou se importa, e o dia que o DP só depois acerta desfazem-no aqui, e se
 * saírem ele volta. Vai no commit que muda as batidas.
 */
export async function acertarAlarmes(t: Transacao, raiz: string, { quem, periodo, batidas, agora }: Pedido) {
  if (!quem.length) return
  const aRever = await turnosARever(t, raiz, { quem, periodo })
  if (!aRever.length) return
  const deQuem: Filtro = ['funcionarioId', 'in', [...porPessoa(aRever).keys()]]
  const [escalas, ajustes, rondas, parametros] = await Promise.all([
    t.buscar<Lotacao>(`${raiz}/escalas`, { filtros: [deQuem] }),
    t.buscar<AjusteDeFrequencia>(`${raiz}/frequencia_ajustes`, {
      filtros: [deQuem, ...buscasDoPonto(periodo).ajustes.filtros],
    }),
    t.buscar<RondaComecada>(`${raiz}/rondas_sem_trilha`, {
      filtros: [deQuem, ['data', '>=', periodo.de], ['data', '<=', somarDias(periodo.ate, 1)]],
    }),
    t.ler<Tolerancias>(`${raiz}/config/dp`),
  ])
  const lotacoes = porPessoa(escalas.filter(lotacaoEmVigor))
  const registrosDe = presencasPorPessoa({ batidas, rondas, ajustes, lotacoes: escalas })
  // A falta que o DP lança não dispensa ninguém: confirma que a pessoa não apareceu.
  const porQueFalta = leitorDasAusencias(ausenciasDaFrequencia(ajustes.filter(({ status }) => status !== 'falta')))
  for (const turno of aRever) {
    const { id, funcionarioId, postoId, alarmeDesfeito } = turno
    const provas = provasDePresenca(turno, registrosDe(funcionarioId))
    const dispensada = !!porQueFalta(turno)
    if (!provas.length && !dispensada) {
      if (alarmeDesfeito) t.atualizar(`${raiz}/turnos/${id}`, { ...alarmeDesfeito, alarmeDesfeito: null })
      continue
    }
    const suas = daPessoa(lotacoes, funcionarioId)
    const { faltaMin } = toleranciasDoPonto(suas.find(l => l.postoId === postoId) ?? suas[0] ?? {}, parametros ?? {})
    const carimbo = carimboDoAlarme(turno, { agora, faltaMin, provas, dispensada, temFonte: true })
    if (carimbo) t.atualizar(`${raiz}/turnos/${id}`, { ...carimbo, alarmeDesfeito: alarmeDesfeito ?? alarmesDe(turno) })
  }
}

/** O mesmo, para quem não tem as batidas na mão. */
export async function acertarAlarmesDe(banco: Banco, raiz: string, funcionarioId: string, periodo: Periodo, em: Date) {
  const { de, ate } = limitesDoPeriodo({ de: somarDias(periodo.de, -1), ate: somarDias(periodo.ate, 1) })
  const quem = [funcionarioId]
  await banco.transacao(async t => {
    // Um lote dá meses de presença a milhares de pessoas, e quase nenhuma tem um alarme.
    if (!(await turnosARever(t, raiz, { quem, periodo })).length) return
    const batidas = await t.buscar<Ponto>(`${raiz}/pontos`, {
      filtros: [
        ['funcionarioId', '==', funcionarioId],
        ['data', '>=', de],
        ['data', '<=', ate],
      ],
    })
    await acertarAlarmes(t, raiz, { quem, periodo, batidas, agora: +em })
  })
}
