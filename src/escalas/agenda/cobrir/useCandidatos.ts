/*
 * Gathers what is needed to choose who fills a day's cell: the team built by equipeParaEscalar,
 * and vidaDe, which hands over one person's records for checking a cover. Shifts are read twice,
 * for everybody around the date and for the people already chosen over the longer range of
 * diasDaConta, and those from useRemanejosForaDaVista are added to them. The memoised results are
 * rebuilt only when a reading, the cell or the agenda changes.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { porPessoa } from '../../batidas/registrosDoPonto'
import { ausenciasParaEscalar } from '../../conferir/ausencias'
import { entreOsDias } from '../../conferir/historicoDaEscala'
import { diasDaConta } from '../../conferir/semana'
import { useRemanejosForaDaVista } from '../../trocar/useRemanejosForaDaVista'
import type { CelulaDoDia } from '../celulas'
import { documentosAVencer } from '../documentosAVencer'
import { equipeParaEscalar } from '../equipeParaEscalar'
import type { Agenda } from '../useAgenda'
import { useAusenciasDoPeriodo } from '../useAusencias'
import type { VidaDaPessoa } from './conferenciaDaCobertura'

/** A semana do dia, e quaisquer sete dias seguidos que o contenham. */
const ALCANCE_DA_SEMANA = 6

/** Quem se pode escalar na célula, e o que ocupa os dias de cada um; dos escolhidos, em todas as semanas que a lei soma. */
export function useCandidatos(agenda: Agenda, celula: CelulaDoDia, ultimoDia: Dia, escolhidosIds: readonly string[]) {
  const { escalas, expedientes, funcionarios, pessoaDe, postoDe } = agenda
  const { postoId, data } = celula
  // For the 15th the range runs from the 9th to the 21st, thirteen days, so every run of seven
  // days that includes the 15th fits inside it.
  const de = somarDias(data, -ALCANCE_DA_SEMANA)
  const ate = somarDias(data, ALCANCE_DA_SEMANA)
  const conta = diasDaConta([data, ultimoDia])!
  const turnos = useCollection('turnos', ...entreOsDias(de, ate))
  const foraDaVista = useRemanejosForaDaVista(conta.deISO)
  const haEscolhidos = escolhidosIds.length > 0
  // A hook cannot be called conditionally, so with nobody chosen the call stays and semColecao
  // takes the place of the collection.
  const dosEscolhidos = useCollection(
    haEscolhidos ? 'turnos' : semColecao,
    onde('funcionarioId', 'in', haEscolhidos ? escolhidosIds : ['']),
    ...entreOsDias(conta.deISO, conta.ateISO),
  )
  const ausencias = useAusenciasDoPeriodo({ de: conta.deISO, ate: conta.ateISO })
  const rostos = useCollection<{ id: string; funcionarioId: string; ativo?: boolean }>('rostos_cadastrados')
  const { ferias, ocorrencias } = ausencias
  // An unfinished, failed or forbidden reading also yields no faces. This flag keeps that apart
  // from a real answer: while it is false, comRosto goes out as undefined and not as an empty set.
  const sabeDosRostos = !rostos.carregando && !rostos.erro && !rostos.semAcesso

  const vidaDe = useMemo(() => {
    const escalasDe = porPessoa(escalas)
    // The two readings overlap between de and ate. Only the shifts outside that stretch are taken
    // from the second one, otherwise a chosen person's shift would be in the list twice and its
    // hours could be added twice.
    const maisLonge = dosEscolhidos.data.filter(turno => turno.data < de || turno.data > ate)
    const turnosDe = porPessoa([...turnos.data, ...maisLonge, ...foraDaVista.data])
    const feriasDe = porPessoa(ferias)
    const ocorrenciasDe = porPessoa(ocorrencias)
    // The id must be a key of pessoaDe, because the assertion checks nothing at run time. The
    // other maps have no entry for someone without records, hence the empty lists.
    return (id: string): VidaDaPessoa => ({
      pessoa: pessoaDe.get(id)!,
      escalas: escalasDe.get(id) ?? [],
      turnos: turnosDe.get(id) ?? [],
      ferias: feriasDe.get(id) ?? [],
      ocorrencias: ocorrenciasDe.get(id) ?? [],
      expedientes,
    })
  }, [escalas, expedientes, turnos.data, dosEscolhidos.data, de, ate, foraDaVista.data, ferias, ocorrencias, pessoaDe])

  const equipe = useMemo(() => {
    const { ausenciaNoDia, cuidadoNoDia } = ausenciasParaEscalar(ferias, ocorrencias)
    const comAusencia = new Set([...ferias, ...ocorrencias].map(({ funcionarioId }) => funcionarioId))
    const afastados = [...comAusencia].flatMap((id): [string, string][] => {
      // An absence takes precedence over a caution. Someone with records in the period but neither
      // text on this date stays out of the map.
      const texto = ausenciaNoDia(id, data) ?? cuidadoNoDia(id, data)
      return texto ? [[id, texto]] : []
    })
    return equipeParaEscalar({
      postoId,
      data,
      funcionarios,
      escalas,
      expedientes,
      nomeDoPosto: id => postoDe.get(id)?.nome,
      turnosDoDia: [...turnos.data, ...foraDaVista.data].filter(turno => turno.data === data),
      // Quem o feriado dispensa pode ser chamado para ele.
      jaNaCelula: new Set(
        [...celula.pessoas, ...celula.outrasFuncoes].flatMap(pessoa =>
          pessoa.dispensadaNoFeriado ? [] : pessoa.funcionarioId,
        ),
      ),
      impedidos: documentosAVencer(funcionarios, data, 0).impedidos,
      afastados: new Map(afastados),
      comRosto: sabeDosRostos
        ? new Set(rostos.data.filter(r => r.ativo !== false).map(r => r.funcionarioId))
        : undefined,
    })
  }, [
    postoId,
    data,
    celula,
    funcionarios,
    escalas,
    expedientes,
    postoDe,
    turnos.data,
    foraDaVista.data,
    ferias,
    ocorrencias,
    rostos.data,
    sabeDosRostos,
  ])

  // The first error in this order wins. The reading of faces is in neither field, since the team
  // can be built without it.
  return {
    equipe,
    vidaDe,
    conferindo: turnos.carregando || dosEscolhidos.carregando || foraDaVista.carregando || ausencias.carregando,
    erro: turnos.erro ?? dosEscolhidos.erro ?? foraDaVista.erro ?? ausencias.erro,
  }
}
