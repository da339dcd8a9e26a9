/*
 * Decides which writes to the stored papers are accepted, and fills in who issued or refused them
 * and when. A new paper must carry the code, totals and version that registroDoPapel's functions
 * compute, so a change in those formulas changes what is accepted here. After that the situation
 * moves from issued to refused, or from either of them to cancelled, which is final.
 */
import type { RegraDaColecao } from '@nuvem/comum/acesso'
import { recusarSe } from '@nuvem/comum/erros'
import { ehCriacao, naoApaga, soMudou } from '@nuvem/comum/mudanca'
import type { DadosCrus } from '@nuvem/comum/valores'
import { paraISO } from '@/data/calendario/fuso'
import { horaAceita } from '@/data/offline/horaDoAparelho'
import type { Ator } from '@/sessao/permissoes/ator'
import { cuidaDosPostos } from '@/sessao/permissoes/direitos'
import { alcancaOPosto } from '../bens/quemGravaBens'
import type { PapelDeDesmobilizacao } from '../tipos'
import { codigoDoPapel, motivosSemAssinatura, proximaVersaoDoPapel, totaisDoPapel } from './registroDoPapel'

type Escreve = RegraDaColecao<Ator>['escreve']

const DA_RECUSA = [
  'recusaMotivo',
  'recusaDetalhe',
  'recusaPresentes',
  'recusaComunicadoPor',
  'recusaEm',
  'recusaPorNome',
]

/**
 * The earlier papers must exclude this one: a first paper with version 1 would otherwise count
 * itself and be expected to have version 2.
 */
function papelNovoVale(papel: PapelDeDesmobilizacao, anteriores: readonly PapelDeDesmobilizacao[]): boolean {
  const { id, tipo, postoId, itens, codigo, versao, situacao } = papel
  if (situacao !== 'emitido' || (tipo !== 'custodia' && tipo !== 'desmobilizacao')) return false
  if (!Array.isArray(itens) || !itens.length || codigo !== codigoDoPapel(id, tipo)) return false
  const totais = Object.entries(totaisDoPapel(itens)) as [keyof PapelDeDesmobilizacao, number][]
  return (
    totais.every(([campo, total]) => papel[campo] === total) &&
    versao === proximaVersaoDoPapel(anteriores, postoId, tipo)
  )
}

/** O papel sai uma vez, com as linhas dele. Depois, só se anota que ninguém assinou, ou se cancela. */
export const escrevePapel: Escreve = (quem, mudanca, outro, procurar = () => []) => {
  if (!naoApaga(mudanca) || !cuidaDosPostos(quem)) return false
  // The id of the change overrides any id in the body, so the code is checked against the real
  // document.
  const papel = { ...mudanca.depois, id: mudanca.id } as unknown as PapelDeDesmobilizacao
  if (ehCriacao(mudanca)) {
    // Searches by post alone; type and cancellation are sorted out when the next version is
    // computed.
    const doPosto = procurar<PapelDeDesmobilizacao>('patrimonio_papeis', [['postoId', '==', papel.postoId]])
    return (
      alcancaOPosto(quem, papel.postoId, outro) &&
      papelNovoVale(
        papel,
        doPosto.filter(({ id }) => id !== papel.id),
      )
    )
  }
  const antes = mudanca.antes?.situacao
  // Comes before the cancellation branch, so cancelling twice gets this message instead of
  // passing.
  recusarSe(antes === 'cancelado' && 'Este papel já foi cancelado.')
  if (papel.situacao === 'cancelado') return soMudou(mudanca, ['situacao', 'atualizadoEm'])
  // Only an issued paper can become refused. Object.hasOwn ignores inherited names such as
  // "toString", and a missing reason matches no key.
  return (
    antes === 'emitido' &&
    papel.situacao === 'recusado' &&
    Object.hasOwn(motivosSemAssinatura, papel.recusaMotivo ?? '') &&
    soMudou(mudanca, [...DA_RECUSA, 'situacao', 'atualizadoEm'])
  )
}

export function assinaPapel({ uid, nome }: Ator, dados: DadosCrus): DadosCrus {
  const quando = (instante: unknown) => paraISO(horaAceita(instante, new Date()))
  // The fields present tell the kind of write: items mean issuing, a reason means refusal. A plain
  // cancellation has neither and gets no stamp.
  return {
    ...('itens' in dados && { emitidoEm: quando(dados.emitidoEm), emitidoPorUid: uid, emitidoPorNome: nome }),
    ...('recusaMotivo' in dados && { recusaEm: quando(dados.recusaEm), recusaPorNome: nome }),
  }
}
