/*
 * Builds the list of pending matters about the company's assets, in two steps. contratosComBens
 * joins the contracts it is given with their posts and the assets still based there, dropping
 * whatever turns out empty. pendenciasDoAcervo then merges that result with the health counts and
 * the assets lacking an address into one flat list of cards. Nothing is read or saved here: the
 * data arrives as arguments, and each card's button only calls a callback handed in by the screen.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { pluralizar } from '@/data/texto/basico'
import type { Pendencia } from '@/data/ui/pessoas/Pendencias'
import { contratoDoPosto } from '@/escalas/lotar/contratoDoPosto'
import type { Posto } from '@/escalas/tipos'
import type { SituacaoDoContrato } from '@/faturamento/contratos/contratoSituacao'
import type { Contrato } from '@/faturamento/tipos'
import { estaBaixado, type FiltrosDoPatrimonio } from '../bens/filtrarAtivos'
import { postoBaseDoBem } from '../postos/patrimonioPosto'
import type { Ativo } from '../tipos'
import type { IndicadoresDoAcervo } from './indicadoresDoAcervo'
import type { BemSemEndereco } from './semEndereco'

/**
 * The literal names also feed the type of `grupo` below, so a card with a group outside this list
 * does not compile.
 */
export const GRUPOS_DAS_PENDENCIAS = ['Termos', 'Recolher', 'Sem lugar', 'Cuidar'] as const

export type PendenciaDoAcervo = Pendencia & { grupo: (typeof GRUPOS_DAS_PENDENCIAS)[number] }

/**
 * contratosComBens receives this same shape without `postos` and adds it.
 */
export interface ContratoEncerrado {
  contrato: Pick<Contrato, 'id' | 'numero' | 'descricao'>
  /**
   * `alerta` decides the card's gravity and `texto` ends up in its detail, while `situacao` is
   * used to tell an ended contract from one still ending.
   */
  leitura: Pick<SituacaoDoContrato, 'situacao' | 'texto' | 'alerta'>
  /** Só os que ainda têm bens do contrato. */
  postos: { posto: Pick<Posto, 'id' | 'nome'>; bens: Ativo[] }[]
}

/** O que ficou nos postos de cada contrato que acabou ou está acabando. */
export function contratosComBens(
  encerrados: readonly Omit<ContratoEncerrado, 'postos'>[],
  contratos: readonly Contrato[],
  postos: readonly Posto[],
  ativos: readonly Ativo[],
): ContratoEncerrado[] {
  // Holds each contract of `encerrados` by id and answers two questions: whether it has already
  // ended, and, by a missing key, whether a contract is outside the list and so can claim its
  // posts as renewed.
  const situacoes = new Map(encerrados.map(({ contrato, leitura }) => [contrato.id, leitura.situacao]))
  // O que está acabando ainda é o do cliente, por mais que ele tenha tido outros.
  const contratoDe = contratoDoPosto(contratos, ({ id }) => situacoes.get(id) !== 'encerrado')
  // O posto passou a outro contrato, e a ficha dele pode ainda apontar o antigo.
  const renovados = new Set(
    contratos
      .filter(({ id }) => !situacoes.has(id))
      .flatMap(({ enderecos = [] }) => enderecos.map(({ postoId }) => postoId)),
  )
  // Posts claimed by a contract outside `encerrados` leave before the grouping. If A is in the
  // list, B is not, and B's addresses include post p1, then p1 is not charged to A even when its
  // own record still leads there.
  const doContrato = agruparPor(
    postos.filter(({ id }) => !renovados.has(id)),
    posto => contratoDe(posto)?.id,
  )
  // Assets already written off are left out first, so they alone cannot keep a post, or its
  // contract, on the list.
  const doPosto = agruparPor(
    ativos.filter(ativo => !estaBaixado(ativo)),
    postoBaseDoBem,
  )
  // Each flatMap maps and filters at once: an empty array removes the item, and the order of
  // `encerrados` is kept.
  return encerrados.flatMap(({ contrato, leitura }) => {
    const comBens = (doContrato.get(contrato.id) ?? []).flatMap(posto => {
      const bens = doPosto.get(posto.id)
      return bens ? [{ posto, bens }] : []
    })
    // A contract with three posts and assets in only one comes out with that single post; with
    // assets in none, it does not come out at all.
    return comBens.length ? [{ contrato, leitura, postos: comBens }] : []
  })
}

/**
 * The screen supplies these, which keeps navigation out of the card builder. Without `irPara` the
 * card about checking still appears, only with no button.
 */
export interface AcoesDasPendencias {
  mostrarLista: (filtro: FiltrosDoPatrimonio, titulo: string) => void
  abrirPosto: (postoId: string) => void
  abrirFicha: (ativoId: string) => void
  /** Ausente para quem não abre a auditoria. */
  irPara?: (rota: string) => void
}

/**
 * The card builder renames the `bens` of each post to `ficaram`, because a local of the same name
 * would hide this function.
 */
const bens = (n: number): string => pluralizar(n, 'bem', 'bens')
/**
 * How many assets without an address get a card of their own; the others are summed up in a single
 * one.
 */
const SEM_LUGAR_A_VISTA = 5

export function pendenciasDoAcervo(
  { saude }: Pick<IndicadoresDoAcervo, 'saude'>,
  contratosEncerrados: readonly ContratoEncerrado[],
  semEndereco: readonly BemSemEndereco[],
  { mostrarLista, abrirPosto, abrirFicha, irPara }: AcoesDasPendencias,
): PendenciaDoAcervo[] {
  const verBens = (titulo: string, filtro: FiltrosDoPatrimonio) => ({
    rotulo: 'Ver bens',
    // The filter is spread last, so a card could override `naoBaixado`; the ones below do not, and
    // their lists leave out written-off assets.
    aoClicar: () => mostrarLista({ naoBaixado: true, ...filtro }, titulo),
  })
  const { comDesligado, semTermo, preventivaAtrasada, semConferir90, pctConferido90 } = saude
  // Goes negative on short lists: 3 assets give -2 and no extra card, while 8 give 3 and the card
  // "E mais 3". Hence the test for greater than zero.
  const guardados = semEndereco.length - SEM_LUGAR_A_VISTA

  // The cards follow the order of GRUPOS_DAS_PENDENCIAS, and a zero count leaves `false` in its
  // place. The slice takes the first assets as they come, so the list must arrive with the grave
  // ones in front, as bensSemEndereco sorts it. Keys join the contract and post ids so that cards
  // of the same kind stay distinct.
  const candidatas: (PendenciaDoAcervo | false)[] = [
    comDesligado > 0 && {
      chave: 'desligado',
      grupo: 'Termos',
      gravidade: 'impede',
      titulo: 'Com quem já saiu',
      sobre: bens(comDesligado),
      detalhe: 'Depois do acerto, o item não volta.',
      acao: verBens('Com quem já saiu', { somenteDesligados: true }),
    },
    semTermo > 0 && {
      chave: 'sem-termo',
      grupo: 'Termos',
      gravidade: 'atencao',
      titulo: 'Sem termo assinado',
      sobre: bens(semTermo),
      detalhe: 'Sem termo assinado no ato não há desconto possível.',
      acao: verBens('Sem termo assinado', { posseTipo: 'pessoa', termo: 'sem' }),
    },
    ...contratosEncerrados.flatMap(({ contrato, leitura, postos }) =>
      postos.map(
        ({ posto, bens: ficaram }): PendenciaDoAcervo => ({
          chave: `recolher-${contrato.id}-${posto.id}`,
          grupo: 'Recolher',
          gravidade: leitura.alerta ? 'impede' : 'atencao',
          titulo: `${bens(ficaram.length)} em contrato que acabou`,
          sobre: posto.nome,
          detalhe: [contrato.numero || contrato.descricao, leitura.texto].filter(Boolean).join(' · '),
          acao: { rotulo: 'Abrir posto', aoClicar: () => abrirPosto(posto.id) },
        }),
      ),
    ),
    ...semEndereco.slice(0, SEM_LUGAR_A_VISTA).map(
      ({ ativo, nivel, motivo }): PendenciaDoAcervo => ({
        chave: `orfao-${ativo.id}`,
        grupo: 'Sem lugar',
        gravidade: nivel === 'grave' ? 'impede' : 'atencao',
        titulo: 'Sem endereço válido',
        sobre: `${ativo.patrimonio} · ${ativo.categoria}`,
        detalhe: motivo,
        acao: { rotulo: 'Abrir ficha', aoClicar: () => abrirFicha(ativo.id) },
      }),
    ),
    guardados > 0 && {
      chave: 'orfaos-mais',
      grupo: 'Sem lugar',
      gravidade: 'info',
      titulo: `E mais ${guardados} sem endereço válido`,
    },
    preventivaAtrasada > 0 && {
      chave: 'preventiva',
      grupo: 'Cuidar',
      gravidade: 'atencao',
      titulo: 'Preventiva atrasada',
      sobre: bens(preventivaAtrasada),
      acao: verBens('Preventiva atrasada', { preventivaAtrasada: true }),
    },
    semConferir90 > 0 && {
      chave: 'conferir',
      grupo: 'Cuidar',
      gravidade: 'info',
      titulo: 'Sem conferir há 90d',
      sobre: bens(semConferir90),
      ...(pctConferido90 === 0 && {
        detalhe: 'Nenhum bem foi conferido ainda. Comece por um posto ou pelo almoxarifado.',
      }),
      ...(irPara && { acao: { rotulo: 'Conferir', aoClicar: () => irPara('/app/auditoria-posto') } }),
    },
  ]
  // Drops the places left by zero counts; comparing with `false` is also what narrows the element
  // type to a real card.
  return candidatas.filter(pendencia => pendencia !== false)
}
