import type { Ferias } from '@/afastamentos/tipos'
import { estaDesligada } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { agendaPorPessoa, type ItemDaAgenda } from '../agenda/agendaPorPessoa'
import { chaveDoDia } from '../agenda/celulas'
import type { FeriadosDoAmbiente } from '../agenda/feriadosDosPostos'
import { comOsTurnos, criarQuadro, SEM_TURNOS } from '../agenda/quadro'
import { rotulosDeAusencia } from '../agenda/rotulosDeAusencia'
import { horasDoTurno } from '../agenda/turno'
import type { Ausencia } from '../jornada/ausenciasPorDia'
import { escalaSemRegra } from '../jornada/escala'
import { lotacoesVividas } from '../jornada/lotacoesVividas'
import type { Lotacao, Posto, Turno } from '../tipos'

export type TipoDoDia = 'trabalha' | 'folga' | 'feriado' | 'ferias' | 'ausencia'

/** Um dia da escala, como se conta à própria pessoa. */
export interface DiaDaEscala {
  dia: Dia
  tipo: TipoDoDia
  entrada: string | null
  saida: string | null
  viraODia: boolean
  /** Vazio nos dias em que não se trabalha, e nos de quem está na reserva técnica, como o nome do posto. */
  postoId: string
  posto: string
  endereco: string
  /** "Cobertura", ou por que a pessoa não vem. */
  etiqueta: string
  feriado: string | null
  /** Os turnos a seguir ao primeiro, de quem dobra. */
  outros?: DiaDaEscala[]
}

export interface RegistrosDaEscala {
  ficha: Funcionario
  lotacoes: readonly Lotacao[]
  postos: readonly Posto[]
  turnos: readonly Turno[]
  ocorrencias: readonly Ausencia[]
  ferias: readonly Ferias[]
  config: FeriadosDoAmbiente
  dias: readonly Dia[]
}

const FERIAS = 'Férias'

const semTrabalho = (dia: Dia, tipo: TipoDoDia, etiqueta = '', feriado: string | null = null): DiaDaEscala => ({
  dia,
  tipo,
  entrada: null,
  saida: null,
  viraODia: false,
  postoId: '',
  posto: '',
  endereco: '',
  etiqueta,
  feriado,
})

/** O ponto espera quem está na reserva técnica, e cobra-lhe a falta: os dias dela também são de trabalho, num posto por dizer. */
const RESERVA: Posto = { id: '', nome: '', clienteId: '' }
const naReserva = (lotacao: Lotacao): boolean => !lotacao.postoId && !escalaSemRegra(lotacao)

/** Quem só cuida de alguns clientes não lê o posto em que ele próprio trabalha: sem este, passaria por estar de folga. */
export function comOsPostosDela(
  postos: readonly Posto[],
  { lotacoes, turnos }: Pick<RegistrosDaEscala, 'lotacoes' | 'turnos'>,
): readonly Posto[] {
  const lidos = mapaPorId(postos)
  const lugares = [...turnos.map(({ postoId }) => ({ postoId, postoNome: '' })), ...lotacoesVividas(lotacoes)]
  const porLer = new Map(
    lugares.flatMap(({ postoId, postoNome }) =>
      postoId && !lidos.has(postoId)
        ? [[postoId, { id: postoId, nome: postoNome || 'Seu posto', clienteId: '' } satisfies Posto]]
        : [],
    ),
  )
  return porLer.size ? [...postos, ...porLer.values()] : postos
}

/** O que se faz num posto toma o lugar do dia na reserva. */
const semAReservaQueServiu = (itens: readonly ItemDaAgenda[]): readonly ItemDaAgenda[] =>
  itens.some(({ postoId }) => postoId) ? itens.filter(({ postoId }) => postoId) : itens

const trabalha = ({ situacao }: ItemDaAgenda) => situacao === 'trabalha' || situacao === 'nao-publicado'

/** A mesma conta da agenda do escritório, com os registros de uma pessoa só. */
export function diasDaEscala({ ficha, lotacoes, postos, turnos, dias, ...resto }: RegistrosDaEscala): DiaDaEscala[] {
  const { ocorrencias, ferias, config } = resto
  const quadro = criarQuadro({
    postos: lotacoesVividas(lotacoes).some(naReserva) ? [...postos, RESERVA] : postos,
    escalas: lotacoes,
    // Sem as validades: um documento vencido pede providência no início, e não apaga a escala de quem a cumpre.
    funcionarios: [{ ...ficha, cnvValidade: undefined, reciclagemValidade: undefined }],
    ocorrencias,
    ferias,
    config,
    dias,
  })
  const linhas = quadro(comOsTurnos(SEM_TURNOS, turnos))
  const daPessoa = agendaPorPessoa(linhas, dias).find(({ funcionarioId }) => funcionarioId === ficha.id)
  const ausencias = rotulosDeAusencia(ocorrencias, ferias)
  const postoDe = mapaPorId(postos)

  return dias.map((dia, i): DiaDaEscala => {
    if (estaDesligada(ficha, dia)) return semTrabalho(dia, 'folga', 'Depois da sua saída')
    const itens = semAReservaQueServiu(daPessoa?.dias[i] ?? [])
    const feriadoEm = (postoId: string) =>
      linhas.find(({ posto }) => posto.id === postoId)?.celulas[i]?.feriado?.nome ?? null
    const umTurno = ({ horario, postoId, postoNome, avulso }: ItemDaAgenda, tambem: readonly string[]): DiaDaEscala => {
      const { entrada, saida } = horasDoTurno(horario)
      return {
        dia,
        tipo: 'trabalha',
        entrada: entrada || null,
        saida: saida || null,
        viraODia: !!entrada && !!saida && saida <= entrada,
        postoId,
        posto: postoNome,
        endereco: postoDe.get(postoId)?.endereco?.formatado ?? '',
        etiqueta: [avulso && 'Cobertura', ...tambem].filter(Boolean).join(' · '),
        feriado: feriadoEm(postoId),
      }
    }
    const [turno, ...outros] = itens.filter(trabalha).sort((a, b) => (a.horario < b.horario ? -1 : 1))
    if (turno) {
      const tambem = outros.map(({ horario, postoNome }) => `Também ${horario.replace('–', ' às ')}, ${postoNome}`)
      return {
        ...umTurno(turno, tambem),
        ...(outros.length > 0 && { outros: outros.map(outro => umTurno(outro, [])) }),
      }
    }
    const ausencia = ausencias.get(chaveDoDia(ficha.id, dia))
    if (ausencia?.startsWith(FERIAS)) return semTrabalho(dia, 'ferias')
    const [parado] = itens
    if (parado?.situacao === 'dispensada') return semTrabalho(dia, 'feriado', '', feriadoEm(parado.postoId))
    const motivo = ausencia ?? parado?.motivo
    return motivo ? semTrabalho(dia, 'ausencia', motivo) : semTrabalho(dia, 'folga')
  })
}
