import { doCatalogo } from '@/cadastro/esocial/catalogoDeEventos'
import { estaMarcado } from '@/cadastro/esocial/situacoes'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { AmbienteDoEvento, EventoEsocial, GrupoDoEvento } from '../../tipos'
import { EVENTOS_POR_LOTE } from '../governo/lote'

/** De um evento na fila ou no governo, só o que decide a ordem. */
export interface EventoACaminho {
  id: string
  codigo: string
  empresaId: string
  ambiente: AmbienteDoEvento
  grupo: GrupoDoEvento
  pessoa: string | undefined
  periodo: string | undefined
  criadoEm: string
  estado: 'pronto' | 'adiado' | 'marcado' | 'no_governo'
}

export function eventoACaminho(evento: EventoEsocial, agora: string): EventoACaminho {
  const { id, codigo, empresaId = '', ambiente = 'falso', referencia, criadoEm = '' } = evento
  const porTentar = (evento.proximaTentativaEm ?? '') > agora ? 'adiado' : 'pronto'
  const naFila = estaMarcado(evento, agora) ? 'marcado' : porTentar
  return {
    id,
    codigo,
    empresaId,
    ambiente,
    criadoEm,
    grupo: doCatalogo(codigo)?.grupo ?? 2,
    pessoa: referencia?.cpf || referencia?.funcionarioId,
    periodo: (evento.entrada?.perApur as string | undefined) ?? evento.competencia,
    estado: evento.situacao === 'enviado' ? 'no_governo' : naFila,
  }
}

const estaPronto = ({ estado }: EventoACaminho) => estado === 'pronto'

/**
 * Entre os não periódicos vale a ordem em que nasceram; nas tabelas e na folha, a dos códigos. A exclusão vai antes do que toma o
 * lugar do excluído, que o governo recusaria.
 */
const posicao = ({ estado, grupo, codigo, criadoEm }: EventoACaminho) =>
  [
    estado === 'no_governo' ? 0 : 1,
    codigo === 'S-3000' ? 0 : 1,
    grupo,
    grupo === 2 ? '' : codigo,
    criadoEm,
    codigo,
  ].join('|')

const naOrdem = (eventos: readonly EventoACaminho[]) =>
  eventos
    .map(evento => [posicao(evento), evento] as const)
    .sort(([a], [b]) => Number(a > b) - Number(a < b))
    .map(([, evento]) => evento)

const emLotes = (eventos: EventoACaminho[]) =>
  eventos.flatMap((_, i) => (i % EVENTOS_POR_LOTE ? [] : [eventos.slice(i, i + EVENTOS_POR_LOTE)]))

function lotesDaEmpresa(eventos: EventoACaminho[]): EventoACaminho[][] {
  const tabelas = eventos.filter(({ grupo, estado }) => grupo === 1 && estado !== 'adiado')
  if (tabelas.length) return tabelas.every(estaPronto) ? emLotes(tabelas).slice(0, 1) : []

  const reabrindo = new Set(eventos.filter(({ codigo }) => codigo === 'S-1298').map(({ periodo }) => periodo))
  const primeiroDe = new Map(eventos.toReversed().map(evento => [evento.pessoa, evento]))
  const ehAVez = (evento: EventoACaminho) => {
    const { codigo, grupo, pessoa, periodo } = evento
    if (codigo === 'S-1298') return true
    if (reabrindo.has(periodo) && (grupo === 3 || codigo === 'S-3000' || codigo === 'S-2299')) return false
    if (codigo !== 'S-1299') return !pessoa || primeiroDe.get(pessoa) === evento
    return !eventos.some(outro => outro.codigo !== codigo && outro.grupo !== 1 && outro.periodo === periodo)
  }
  const daVez = eventos.filter(evento => evento.grupo !== 1 && estaPronto(evento) && ehAVez(evento))
  const juntos = agruparPor(daVez, ({ id, codigo, grupo }) =>
    doCatalogo(codigo)?.familia === 'fechamento' ? id : grupo,
  )
  return [...juntos.values()].flatMap(emLotes)
}

/**
 * Os lotes que podem sair agora, sem que um dependa do resultado do outro: as tabelas antes de tudo e um lote de cada vez,
 * um evento por pessoa, a reabertura antes da folha e o fechamento sozinho, por último.
 */
export function planejarLotes(eventos: readonly EventoACaminho[]): EventoACaminho[][] {
  const queVao = naOrdem(eventos.filter(({ estado }) => estado !== 'marcado'))
  return [...agruparPor(queVao, ({ empresaId, ambiente }) => `${empresaId} ${ambiente}`).values()].flatMap(
    lotesDaEmpresa,
  )
}
