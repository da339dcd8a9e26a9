/*
 * Shows the rounds under way and, below them, the base points of a client. Running executions are
 * read here and joined by id with the rounds received as a prop; each base point is then left to
 * `PontoBase`, which reads its own. The chosen post filters both groups, and the empty message
 * appears only when both have nothing.
 */
import { onde } from '@nuvem/cliente/banco'
import type { Periodo } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { aindaResponde, instanteDaHora } from '@/rondas/baseamento/janelas'
import { ehPontoBase, execucaoVencida } from '@/rondas/programar/rondaProgramacao'
import type { Ronda } from '@/rondas/tipos'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { PontoBase } from './PontoBase'
import { RondaEmCurso } from './RondaEmCurso'

export interface RondasDoCliente {
  clienteId: string
  rondas: readonly Ronda[]
  /** "" são todos. */
  postoId: string
  periodo: Periodo
  agora: number
}

/** O que está acontecendo, e as viaturas que têm de ficar num ponto. */
export function RondasDeAgora({ clienteId, rondas, postoId, periodo, agora }: RondasDoCliente) {
  // The collection without trails is enough for the list; `PercursoDaVolta` reads the full
  // document of each round it draws.
  const { data, carregando, erro } = useCollection(
    'rondas_sem_trilha',
    onde('clienteId', '==', clienteId),
    onde('status', '==', 'em_andamento'),
  )
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as rondas em andamento')} />
  if (carregando) return <Esqueleto linhas={3} altura="h-24" />
  // An empty choice lets everything through, while a chosen post leaves out any record whose
  // `postoId` is null.
  const noPosto = (dela: { postoId: string | null }) => !postoId || dela.postoId === postoId
  const porId = mapaPorId(rondas)
  // Da que fechou neste período ainda se leem as noites.
  const desdeMs = instanteDaHora(periodo.de, '')
  // Filtering by status would lose a base closed halfway through the period, so the test is
  // whether it still answered at the period's start.
  const bases = rondas.filter(ronda => ehPontoBase(ronda) && aindaResponde(ronda, desdeMs) && noPosto(ronda))
  // Returning an empty array drops the item, so filtering and pairing with the round happen in one
  // pass.
  const emCurso = data.filter(noPosto).flatMap(volta => {
    const ronda = porId.get(volta.rondaId)
    // Left out are executions whose round is not in the list, those past their limit, and those of
    // base points, which would otherwise appear twice because `PontoBase` shows them below.
    return ronda && !ehPontoBase(ronda) && !execucaoVencida(ronda, volta, agora) ? { volta, ronda } : []
  })
  if (!bases.length && !emCurso.length)
    return <Vazio titulo="Nenhuma ronda em andamento agora" dica="Cada uma aparece aqui assim que começa." />
  return (
    <>
      {emCurso.map(({ volta, ronda }) => (
        <RondaEmCurso key={volta.id} volta={volta} ronda={ronda} agora={agora} />
      ))}
      {bases.map(ronda => (
        <PontoBase key={ronda.id} ronda={ronda} clienteId={clienteId} periodo={periodo} agora={agora} />
      ))}
    </>
  )
}
