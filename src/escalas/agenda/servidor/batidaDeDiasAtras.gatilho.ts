import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso, hoje, limitesDoPeriodo } from '@/data/calendario/fuso'
import { type Tolerancias, toleranciasDoPonto } from '@/ponto/frequencia/jornada'
import { ehEntrada } from '@/ponto/frequencia/tiposDeBatida'
import type { Ponto } from '@/ponto/tipos'
import { lotacaoEmVigor } from '../../jornada/lotacao'
import type { Lotacao, Turno } from '../../tipos'
import { carimboDoAlarme } from '../carimboDoAlarme'
import { entradaDoTurno } from '../entradaDoTurno'
import { inicioDoTurno } from '../turno'

const temAlarme = ({ semComparecimento, semFonteDePresenca }: Turno): boolean =>
  !!semFonteDePresenca || (!!semComparecimento && !semComparecimento.chegouEm)

/** O alarme só volta a olhar para ontem e hoje: a batida que um aparelho sem sinal guardou dias, ou o DP digitou, desfá-lo aqui. */
export default gatilho<Ponto>({
  colecao: 'pontos',
  quando: ({ antes, depois }) =>
    !!depois &&
    !depois.desconsiderada &&
    (!depois.tipo || ehEntrada(depois.tipo)) &&
    depois.data !== antes?.data &&
    diaNoFuso(depois.data) < hoje(),
  async executar({ ambiente, depois, em }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const { funcionarioId, data } = depois!
    const dia = diaNoFuso(data)
    // O turno da noite é do dia em que começa.
    const volta = { de: somarDias(dia, -1), ate: somarDias(dia, 1) }
    const turnos = await banco.buscar<Turno>(`${raiz}/turnos`, {
      filtros: [
        ['funcionarioId', '==', funcionarioId],
        ['data', '>=', volta.de],
        ['data', '<=', volta.ate],
      ],
    })
    if (!turnos.some(temAlarme)) return
    const { de, ate } = limitesDoPeriodo({ ...volta, ate: somarDias(volta.ate, 1) })
    const [batidas, escalas, parametros] = await Promise.all([
      banco.buscar<Ponto>(`${raiz}/pontos`, {
        filtros: [
          ['funcionarioId', '==', funcionarioId],
          ['data', '>=', de],
          ['data', '<=', ate],
        ],
      }),
      banco.buscar<Lotacao>(`${raiz}/escalas`, { filtros: [['funcionarioId', '==', funcionarioId]] }),
      banco.ler<Tolerancias>(`${raiz}/config/dp`),
    ])
    const lotacoes = escalas.filter(lotacaoEmVigor)
    for (const { id } of turnos.filter(temAlarme))
      await banco.transacao(async t => {
        const turno = await t.ler<Turno>(`${raiz}/turnos/${id}`)
        const inicio = turno && inicioDoTurno(turno)
        if (!turno || inicio === null || entradaDoTurno(inicio, batidas) === null) return
        const lotacao = lotacoes.find(({ postoId }) => postoId === turno.postoId) ?? lotacoes[0] ?? {}
        const { faltaMin } = toleranciasDoPonto(lotacao, parametros ?? {})
        const carimbo = carimboDoAlarme(turno, { agora: +em, faltaMin, batidas, dispensada: false, temFonte: true })
        if (carimbo) t.atualizar(`${raiz}/turnos/${id}`, carimbo)
      })
  },
})
