/*
 * Builds two lists for a period: the trades between two people, and the days changed by hand on
 * one person's schedule. A trade also leaves adjusted days on the allocations, so the days of
 * approved trades are gathered first and removed from the second list. Names and posts are
 * resolved along the way, with posts taken as they were on the day and not as they are now. Both
 * lists come out sorted by day and then by name.
 */
import type { Dia, Periodo } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { naData } from '@/data/passado/passado'
import { compararTexto } from '@/data/texto/basico'
import { periodoValido } from '@/data/ui/listas/periodo'
import { chaveDoDia } from '../agenda/celulas'
import { diasAjustadosValidos } from '../jornada/escala'
import type { Lotacao, TrocaDeEscala } from '../tipos'
import { ESTADOS_DA_TROCA, ehPermuta, TIPOS_DE_TROCA } from '../trocar/rotulos'

export interface LinhaDeTroca extends Pick<TrocaDeEscala, 'id' | 'tipo' | 'aDia' | 'bDia' | 'motivo' | 'estado'> {
  tipoRotulo: string
  aId: string
  aNome: string
  bId: string
  bNome: string
  postoIds: string[]
  postoNome: string
  estadoRotulo: string
  vale: boolean
  lancadaPor: string
  lancadaEm: string
  autorizadaPor: string
  autorizadaEm: string
  liberadaPor: { nome: string; motivo: string } | null
  desfeitaPor: { nome: string; em: string; motivo: string } | null
}

export interface DiaTrocado {
  escalaId: string
  funcionarioId: string
  nome: string
  postoId: string
  postoNome: string
  data: Dia
  trabalha: boolean
  porNome: string
  em: string
}

interface Pedido {
  periodo: Periodo
  trocas: readonly TrocaDeEscala[]
  escalas: readonly Lotacao[]
  nomeDoPosto: (postoId: string) => string | undefined
  nomeDaPessoa: (funcionarioId: string) => string | undefined
}

/**
 * A missing or unknown state counts as approved. `Object.hasOwn` keeps inherited names such as
 * "toString" from passing as states.
 */
const estadoDe = ({ estado }: TrocaDeEscala) => (Object.hasOwn(ESTADOS_DA_TROCA, estado) ? estado : 'aprovada')

function linhaDeTroca(troca: TrocaDeEscala, escalas: ReadonlyMap<string, Lotacao>, pedido: Pedido): LinhaDeTroca {
  const { id, tipo, aDia, pedidaPor, aFuncionarioId: aId, bFuncionarioId: bId } = troca
  const estado = estadoDe(troca)
  // Without a recorded decision, whoever asked for the trade also appears as the one who
  // authorised it.
  const decididaPor = troca.decididaPor ?? pedidaPor
  const lotacoes = [troca.aEscalaId, troca.bEscalaId].flatMap(escalaId => escalas.get(escalaId) ?? [])
  // Both allocations are looked up on A's day. Two people at the same post give one id, and so one
  // name; different posts are joined by a slash. An allocation that can't be found is skipped.
  const postoIds = [...new Set(lotacoes.flatMap(lotacao => naData(lotacao, aDia).postoId ?? []))]
  return {
    id,
    tipo,
    aDia,
    aId,
    bId,
    estado,
    postoIds,
    tipoRotulo: TIPOS_DE_TROCA[tipo] ?? 'Troca',
    bDia: ehPermuta(troca) ? troca.bDia : null,
    aNome: troca.aNome || pedido.nomeDaPessoa(aId) || '—',
    bNome: troca.bNome || pedido.nomeDaPessoa(bId) || '—',
    postoNome: postoIds
      .map(postoId => pedido.nomeDoPosto(postoId) ?? seNaoVeio('postos', 'posto removido'))
      .join(' / '),
    motivo: troca.motivo ?? '',
    estadoRotulo: ESTADOS_DA_TROCA[estado],
    vale: estado === 'aprovada',
    lancadaPor: pedidaPor?.nome || '—',
    lancadaEm: pedidaPor?.em ?? '',
    autorizadaPor: decididaPor?.nome || '—',
    autorizadaEm: decididaPor?.em ?? '',
    liberadaPor: troca.liberadaPor ?? null,
    desfeitaPor: troca.desfeitaPor ?? null,
  }
}

/**
 * Each day is marked for both people, since one gains work and the other rest. A permuta yields
 * four keys and a repasse two.
 */
function diasDaTroca(troca: TrocaDeEscala): string[] {
  const dias = ehPermuta(troca) && troca.bDia ? [troca.aDia, troca.bDia] : [troca.aDia]
  return dias.flatMap(dia => [chaveDoDia(troca.aFuncionarioId, dia), chaveDoDia(troca.bFuncionarioId, dia)])
}

export function trocasEDiasTrocados(pedido: Pedido): { trocas: LinhaDeTroca[]; dias: DiaTrocado[] } {
  const { periodo, nomeDoPosto, nomeDaPessoa } = pedido
  // Both ends are included. Comparing as text works because the days are written year first.
  const noPeriodo = (dia: Dia) => dia >= periodo.de && dia <= periodo.ate
  if (!periodoValido(periodo)) return { trocas: [], dias: [] }
  const escalas = mapaPorId(pedido.escalas)
  // Uses all the trades, not just those of the period: one whose first day falls before it may
  // have its second day inside, and that day would otherwise show up as a manual change. Undone
  // trades explain nothing.
  const explicados = new Set(pedido.trocas.filter(troca => estadoDe(troca) === 'aprovada').flatMap(diasDaTroca))
  // A trade is listed by A's day alone. The map by id leaves one line for each trade, even if it
  // was received twice.
  const trocas = [...mapaPorId(pedido.trocas).values()]
    .filter(({ aDia }) => noPeriodo(aDia))
    .map(troca => linhaDeTroca(troca, escalas, pedido))
    .sort((a, b) => compararTexto(a.aDia, b.aDia) || compararTexto(a.aNome, b.aNome))
  // The third sort key puts the latest record first among equal days and names. The grouping below
  // keeps just the first of each person and day, so changing this order would change which record
  // survives.
  const ajustados = pedido.escalas
    .flatMap(lotacao => {
      const { id: escalaId, funcionarioId, funcionarioNome } = lotacao
      return diasAjustadosValidos(lotacao.diasAjustados)
        .filter(({ data }) => noPeriodo(data) && !explicados.has(chaveDoDia(funcionarioId, data)))
        .map(({ data, trabalha, por }) => {
          // The allocation may have moved to another post since, so the post is the one it had on
          // the adjusted day.
          const { postoId } = naData(lotacao, data)
          return {
            escalaId,
            funcionarioId,
            postoId,
            data,
            trabalha,
            porNome: por?.nome || '—',
            em: por?.em ?? '',
            nome: nomeDaPessoa(funcionarioId) || funcionarioNome || '—',
            postoNome: nomeDoPosto(postoId) ?? seNaoVeio('postos', 'posto removido'),
          }
        })
    })
    .sort((a, b) => compararTexto(a.data, b.data) || compararTexto(a.nome, b.nome) || compararTexto(b.em, a.em))
  // Quem ganha outro posto leva para ele os dias que já tinha trocado.
  const dias = [...agruparPor(ajustados, dia => chaveDoDia(dia.funcionarioId, dia.data)).values()].map(([dia]) => dia!)
  return { trocas, dias }
}
