/*
 * Sorts people, before anything is sent, into those who will get the month's timesheet and those
 * who won't, with the reason. For each person it looks up the latest standing envelope, checks
 * whether the records changed since, and rehearses the draft with the same function the real send
 * uses. The first rule that applies decides the group.
 */
import type { Envelope } from '@/assinaturas/tipos'
import { contaNoMes } from '@/cadastro/situacaoDaPessoa'
import { trabalhaSoPorDiaria } from '@/cadastro/vinculo'
import type { Dia, Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import type { Lotacao } from '@/escalas/tipos'
import type { PessoaDoEspelho } from '../linhasDoEspelho'
import { doMaisAntigo, donoDoEspelho, ehEspelhoDe, mudaramDepoisDoEnvio, VALE_COMO_ENVIADO } from './acompanhamento'
import { competenciaDoEspelho, type OpcoesDoEnvio, rascunhoDoEspelho } from './rascunhoDoEspelho'

export interface NomeNaPrevia {
  id: string
  nome: string
  motivo?: string
  envelopeId?: string
}

/**
 * vao keeps the caller's own objects, ready to be sent, while the other groups carry just what the
 * list shows.
 */
export interface PreviaDoEnvio<P> extends Record<'jaReceberam' | 'semComo' | 'naoElegiveis', NomeNaPrevia[]> {
  vao: P[]
}

interface PedidoDaPrevia<P> extends OpcoesDoEnvio {
  pessoas: readonly P[]
  escalas: readonly Lotacao[]
  envelopes: readonly Envelope[]
  ano: number
  mes: number
  hoje: Dia
}

const MUDOU_SEM_RESPOSTA = 'O ponto mudou depois do envio. Cancele este documento nas Assinaturas, e envie outro.'

/** Um recusado, cancelado ou vencido não conta: a pessoa pode receber outro. */
const envelopeDoEspelho = (
  envelopes: readonly Envelope[],
  funcionarioId: string,
  competencia: Mes,
): Envelope | undefined =>
  envelopes
    .toSorted(doMaisAntigo)
    .findLast(
      envelope =>
        ehEspelhoDe(envelope, competencia) &&
        donoDoEspelho(envelope) === funcionarioId &&
        VALE_COMO_ENVIADO.has(envelope.situacao),
    )

export const nomeNaPrevia = ({ ficha }: Pick<PessoaDoEspelho, 'ficha'>): NomeNaPrevia => ({
  id: ficha.id,
  nome: ficha.nome?.trim() || 'Sem nome',
})

export function previaDoEnvio<P extends Pick<PessoaDoEspelho, 'ficha'> & { retrato?: string }>(
  pedido: PedidoDaPrevia<P>,
): PreviaDoEnvio<P> {
  const { chave, rotulo } = competenciaDoEspelho(pedido.ano, pedido.mes)
  const escalas = porPessoa(pedido.escalas)
  // Grouped by owner once, so that each person's search sorts and scans only their own envelopes.
  const envelopes = agruparPor(pedido.envelopes, donoDoEspelho)
  const previa: PreviaDoEnvio<P> = { vao: [], jaReceberam: [], semComo: [], naoElegiveis: [] }
  for (const pessoa of pedido.pessoas) {
    const [{ ficha }, quem] = [pessoa, nomeNaPrevia(pessoa)]
    const enviado = envelopeDoEspelho(envelopes.get(ficha.id) ?? [], ficha.id, chave)
    // A change matters differently by situation: a concluded envelope with changed records lets a
    // new one go out, while one still open keeps the person in jaReceberam, with a reason that
    // asks to cancel it first.
    const mudou = !!enviado && mudaramDepoisDoEnvio(enviado, pessoa.retrato, pedido.hoje).length > 0
    // The path and ids are fillers, since the draft is thrown away and only its problems are read.
    const ensaio = rascunhoDoEspelho({ ...pedido, ficha, caminho: 'previa', arquivoId: 'esp', idDaEmpresa: 'e' })
    // The order of the tests is part of the rule. Eligibility comes first, so someone who left
    // before the month is reported as such even with an envelope standing; draft problems come
    // after jaReceberam, so a missing contact isn't raised for someone already served. Each person
    // lands in exactly one group.
    if (trabalhaSoPorDiaria(ficha, escalas.get(ficha.id) ?? []))
      previa.naoElegiveis.push({
        ...quem,
        motivo: 'Prestador (freelancer): não recebe espelho de ponto — não é empregado.',
      })
    else if (!contaNoMes(ficha, chave, pedido.hoje))
      previa.naoElegiveis.push({ ...quem, motivo: `Desligado antes de ${rotulo}: sem vínculo nesta competência.` })
    else if (enviado && !(mudou && enviado.situacao === 'concluido'))
      previa.jaReceberam.push({ ...quem, envelopeId: enviado.id, ...(mudou && { motivo: MUDOU_SEM_RESPOSTA }) })
    else if ('problemas' in ensaio) previa.semComo.push({ ...quem, motivo: ensaio.problemas[0] })
    else previa.vao.push(pessoa)
  }
  return previa
}
