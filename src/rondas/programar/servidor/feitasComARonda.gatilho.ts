import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { paraMs } from '@/data/calendario/fuso'
import { type ComPassado, naData, soOPassado } from '@/data/passado/passado'
import type { RondaSemTrilha } from '../../acompanhar/rondaSemTrilha'
import { janelasDoDia } from '../../baseamento/janelas'
import type { JustificativaRonda, Ronda } from '../../tipos'
import { ehPontoBase } from '../rondaProgramacao'

type ComOPassado = Ronda & ComPassado

const ANTES_DE_TUDO = '1900-01-01'

const clienteEm = (ronda: ComOPassado, dia: Dia) => naData(ronda, dia).clienteId ?? null
const doCliente = (ronda: ComOPassado) => [ronda.clienteId ?? null, soOPassado(ronda, ['clienteId'])]

function primeiroDiaQueMudou(era: ComOPassado, agora: ComOPassado): Dia | undefined {
  const viradas = [era, agora].flatMap(({ anteriores = [] }) => anteriores.map(({ ate }) => somarDias(ate, 1)))
  return [ANTES_DE_TUDO, ...viradas.sort()].find(dia => clienteEm(era, dia) !== clienteEm(agora, dia))
}

/** A noite que acaba de madrugada é do dia em que começou. */
function noiteDe(ronda: Ronda, { data, iniciadaEm }: RondaSemTrilha): Dia {
  const vespera = somarDias(data, -1)
  const inicio = paraMs(iniciadaEm) ?? Number.NaN
  return ehPontoBase(ronda) && janelasDoDia(ronda, vespera).some(({ ateMs }) => inicio < ateMs) ? vespera : data
}

/**
 * O cliente que se diz tarde, ou se corrige, também é o das noites que já se fizeram: ficando com o outro, a este pareceriam por
 * fazer.
 */
export default gatilho<ComOPassado>({
  colecao: 'rondas',
  quando: ({ antes, depois }) => !!antes && !!depois && !iguais(doCliente(antes), doCliente(depois)),
  async executar({ ambiente, id, antes }, meios) {
    // Nada disto é novo para quem se avisa do que a ronda faz.
    const banco = meios.banco.semGatilhos()
    const raiz = `orgs/${ambiente}`
    const ronda = await banco.ler<ComOPassado>(`${raiz}/rondas/${id}`)
    const desde = ronda && primeiroDiaQueMudou(antes!, ronda)
    if (!desde) return
    const feitas = await banco.buscar<RondaSemTrilha>(`${raiz}/rondas_sem_trilha`, {
      filtros: [
        ['rondaId', '==', id],
        ['data', '>=', desde],
      ],
    })
    const justificadas = await banco.buscar<JustificativaRonda>(`${raiz}/rondas_justificativas`, {
      filtros: [
        ['data', '>=', desde],
        ['rondaId', '==', id],
      ],
    })
    const lote = banco.lote()
    // A que já era de outro mudou antes de a ronda guardar de quem foi; a que se fez noutro posto é do cliente dele.
    const passou = ({ clienteId = null, postoId = null }: Pick<Ronda, 'clienteId' | 'postoId'>, dia: Dia) =>
      clienteId === clienteEm(antes!, dia) &&
      clienteId !== clienteEm(ronda, dia) &&
      postoId === (naData(ronda, dia).postoId ?? null)
    for (const justificada of justificadas) {
      const clienteId = clienteEm(ronda, justificada.data)
      if (passou(justificada, justificada.data))
        lote.atualizar(`${raiz}/rondas_justificativas/${justificada.id}`, { clienteId })
    }
    for (const feita of feitas) {
      const noite = noiteDe(ronda, feita)
      if (!passou(feita, noite)) continue
      const clienteId = clienteEm(ronda, noite)
      lote.atualizar(`${raiz}/rondas_execucoes/${feita.id}`, { clienteId })
      for (const colecao of ['rondas_fotos', 'rondas_alteracoes'])
        for (const dela of await banco.buscar(`${raiz}/${colecao}`, { filtros: [['execucaoId', '==', feita.id]] }))
          lote.atualizar(`${raiz}/${colecao}/${dela.id}`, { clienteId })
    }
    await banco.escrever(lote)
  },
})
