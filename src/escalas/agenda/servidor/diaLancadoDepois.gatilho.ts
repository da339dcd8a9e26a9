import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import { mesAnterior } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import { diaEmQueFoiEncerrada, lotacaoEmVigor } from '../../jornada/lotacao'
import { desdeQuandoNoutroPosto } from '../../jornada/lotacoesVividas'
import type { Lotacao, Turno } from '../../tipos'
import { acertarAlarmesDe } from './acertarAlarmes'

interface Registros {
  frequencia_ajustes: AjusteDeFrequencia
  escalas: Lotacao
  ocorrencias: Ocorrencia
  ferias: Ferias
  turnos: Turno
}

interface Dias {
  de: string
  ate: string
  /** Muda com o que se diz deles. */
  como: unknown
}

/** O que cada registro diz dos dias de uma pessoa, sem batidas. */
const LANCADOS: { [Colecao in keyof Registros]: (registro: Registros[Colecao]) => Dias[] } = {
  frequencia_ajustes: ({ data, status }) => [{ de: data, ate: data, como: status }],
  escalas: ({ registroExterno = [] }) => registroExterno.map(({ inicio, fim }) => ({ de: inicio, ate: fim, como: '' })),
  ocorrencias(ausencia) {
    const de = ausencia.data.slice(0, 10)
    return [{ de, ate: ausencia.dataFim || de, como: ausencia }]
  },
  ferias: ferias => [{ de: ferias.inicio, ate: ferias.fim || hoje(), como: ferias }],
  // Enquanto a falta está lançada, o alarme não olha para o turno.
  turnos: ({ data, estado }) => (estado === 'recusado' ? [{ de: data, ate: data, como: '' }] : []),
}

type Registro = Registros[keyof Registros]

/** De quem saiu do posto, mudou dele ou a ele voltou: os dias desde então, se só agora se soube. */
function foraDoPosto(antes: Lotacao | null, depois: Lotacao | null): Dias[] {
  if (!antes || !depois) return []
  const saiu = lotacaoEmVigor(antes) !== lotacaoEmVigor(depois)
  const mudou = desdeQuandoNoutroPosto(antes, depois)
  const [desde] = [
    ...(saiu ? [diaEmQueFoiEncerrada(antes) || diaEmQueFoiEncerrada(depois)] : []),
    ...(mudou === null ? [] : [mudou]),
  ].sort()
  const doMesAnterior = `${mesAnterior(hoje().slice(0, 7))}-01`
  return desde === undefined ? [] : [{ de: [desde, doMesAnterior].sort()[1]!, ate: hoje(), como: '' }]
}

function oQueMudou(colecao: string, antes: Registro | null, depois: Registro | null) {
  const lancados = LANCADOS[colecao as keyof Registros] as (registro: Registro) => Dias[]
  const [eram, sao] = [antes, depois].map(registro => (registro ? lancados(registro) : [])) as [Dias[], Dias[]]
  const soEm = (uns: Dias[], outros: Dias[]) => uns.filter(um => !outros.some(outro => iguais(um, outro)))
  const ateHoje = (dia: string) => [dia, hoje()].sort()[0]!
  const noPosto = colecao === 'escalas' ? foraDoPosto(antes as Lotacao | null, depois as Lotacao | null) : []
  return [...soEm(eram, sao), ...soEm(sao, eram), ...noPosto]
    .filter(({ de }) => de <= hoje())
    .map(({ de, ate }) => ({ de, ate: ateHoje(ate) }))
}

/**
 * A folha de papel dos dias em que o relógio parou digita-se na semana seguinte, o atestado chega com quem volta, a falta lançada por
 * engano desfaz-se, e de quem deixou o posto sabe-se depois: o alarme já não olha para esses dias.
 */
export default gatilho<Registro>({
  colecao: ['frequencia_ajustes', 'escalas', 'ocorrencias', 'ferias', 'turnos'],
  quando: ({ colecao, antes, depois }) => oQueMudou(colecao, antes, depois).length > 0,
  async executar({ ambiente, colecao, antes, depois, em }, { banco }) {
    const { funcionarioId } = (depois ?? antes)!
    for (const periodo of oQueMudou(colecao, antes, depois))
      await acertarAlarmesDe(banco, `orgs/${ambiente}`, funcionarioId, periodo, em)
  },
})
