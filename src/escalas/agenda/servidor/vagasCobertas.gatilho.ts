import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { SEM_FIM } from '../../jornada/lotacoesVividas'
import type { ResumoDasVagas, Turno } from '../../tipos'
import { consta } from '../../valendo/turnosValendo'
import { guardarVagas } from './guardarVagas'
import { lerVagas } from './lerVagas'

/** Os dias de um turno ou de uma ausência; uma lotação não os diz, e vale para todos. */
interface Mudado {
  data?: Dia
  dataFim?: Dia
  inicio?: Dia
  fim?: Dia
}

const toca = (mudado: Mudado | null, dia: Dia): boolean => {
  if (!mudado) return false
  const { data, dataFim, inicio, fim } = mudado
  return (data ?? inicio ?? '') <= dia && dia <= (dataFim || data || fim || SEM_FIM)
}

const diasMudados = (antes: Mudado | null, depois: Mudado | null): Dia[] =>
  [hoje(), somarDias(hoje(), 1)].filter(dia => toca(antes, dia) || toca(depois, dia))

const DIZEM_O_LUGAR = [
  'postoId',
  'data',
  'funcionarioId',
  'origem',
  'cobre',
  'remanejoId',
  'faltaId',
] as const satisfies readonly (keyof Turno)[]

/**
 * O alarme carimba os turnos de quarto em quarto de hora, e centenas de pessoas confirmam os seus pelo telefone: nada disso cobre ou
 * descobre um lugar.
 */
const lugarNoTurno = (turno: Turno | null) =>
  turno && JSON.stringify([DIZEM_O_LUGAR.map(campo => turno[campo]), turno.estado === 'recusado', consta(turno)])

/** As vagas de um dia contam-se na véspera, e a tela inicial anunciaria até ao fim dele a que já se cobriu. */
export default gatilho<Mudado>({
  colecao: ['turnos', 'escalas', 'ocorrencias', 'frequencia_ajustes', 'ferias'],
  quando: ({ colecao, antes, depois }) =>
    diasMudados(antes, depois).length > 0 &&
    (colecao !== 'turnos' || lugarNoTurno(antes as Turno | null) !== lugarNoTurno(depois as Turno | null)),
  async executar({ ambiente, antes, depois, em }, { banco }) {
    const resumos = await Promise.all(
      diasMudados(antes, depois).map(dia => banco.ler<ResumoDasVagas>(`orgs/${ambiente}/escalas_resumos/${dia}`)),
    )
    // Quem publica uma semana muda centenas de turnos: a primeira conta já leu os outros.
    const porContar = resumos.flatMap(resumo => (resumo && Date.parse(resumo.em) <= +em ? resumo.data : []))
    const [de] = porContar
    if (!de) return
    for (const vagas of await lerVagas(banco, ambiente, de, porContar.length))
      await guardarVagas(banco, ambiente, vagas)
  },
})
