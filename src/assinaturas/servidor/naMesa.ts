import type { Banco, Registro, Transacao } from '@nuvem/servidor/banco'
import { linkInvalido } from '@nuvem/servidor/links'
import type { NomeDoEvento } from '../envelope/eventos'
import { estaNaLixeira } from '../envelope/guarda'
import { EM_ANDAMENTO, participantes, situacaoAtual } from '../envelope/situacao'
import type { Envelope, EventoDoHistorico, EventoGuardado, Signatario, SituacaoDoEnvelope } from '../tipos'
import { caminhoDoEnvelope, colecaoDoHistorico } from './caminhos'

export interface NovoEvento extends Omit<EventoDoHistorico, 'seq' | 'tipo' | 'em' | 'autor'> {
  tipo: NomeDoEvento
  /** Sem ele, foi o sistema. */
  autor?: EventoDoHistorico['autor']
}

/** O documento em cima da mesa: muda-se `envelope` à vontade, e o que se anotar entra no histórico no mesmo commit. */
export interface DocumentoNaMesa {
  envelope: Registro<Envelope>
  /** A hora desta mudança, a mesma em todos os campos e eventos. */
  agora: string
  t: Transacao
  anotar: (evento: NovoEvento) => void
  signatario: (id: string) => Signatario
}

const LISTADO_SEMPRE = '9999'

/** Só os espelhos encerrados, que são muitos milhares, saem das listas com o tempo. */
const listadoAte = ({ modo, situacao, mudouEm, ...envelope }: Envelope): string =>
  modo === 'espelho' && !EM_ANDAMENTO.has(situacao) && !estaNaLixeira(envelope) ? mudouEm! : LISTADO_SEMPRE

/** Por onde se acham os documentos de uma pessoa, em `pessoas`. */
export const chavesDeBusca = ({
  usuarioId,
  contaUid,
  funcionarioId,
}: Partial<Pick<Signatario, 'usuarioId' | 'contaUid' | 'funcionarioId'>>): string[] => [
  ...[usuarioId, contaUid].flatMap(uid => (uid ? `usuario:${uid}` : [])),
  ...(funcionarioId ? [`ficha:${funcionarioId}`] : []),
]

/** Os campos que se tiram dos outros, para quem grava um documento inteiro. */
export function comDerivados(envelope: Envelope, agora: string, mudouEm = agora): Envelope {
  const pronto = { ...envelope, situacao: situacaoAtual(envelope, agora), mudouEm }
  const assinam = participantes(envelope)
  return {
    ...pronto,
    listadoAte: listadoAte(pronto),
    pessoas: [...new Set(assinam.flatMap(chavesDeBusca))],
    respostas: [...new Set(assinam.flatMap(({ resposta }) => resposta ?? []))],
  }
}

const DO_DESFECHO: Partial<Record<SituacaoDoEnvelope, NomeDoEvento>> = {
  concluido: 'concluido',
  recusado: 'recusado',
  expirado: 'expirado',
}

/** O banco não aceita um campo sem valor; aqui, ele é o mesmo que não estar. */
function semVazios<T>(valor: T): T {
  if (Array.isArray(valor)) return valor.map(semVazios) as T
  if (valor?.constructor !== Object) return valor
  return Object.fromEntries(
    Object.entries(valor).flatMap(([campo, v]) => (v === undefined ? [] : [[campo, semVazios(v)]])),
  ) as T
}

export function gravarEventos(
  t: Pick<Transacao, 'criar'>,
  ambiente: string,
  { id, empresas = [] }: Pick<Envelope, 'id' | 'empresas'>,
  eventos: readonly NovoEvento[],
  { agora, depoisDe }: { agora: string; depoisDe: number },
): void {
  eventos.forEach((evento, i) => {
    const seq = depoisDe + i + 1
    const guardado: Omit<EventoGuardado, 'id'> = {
      autor: { tipo: 'sistema' },
      ...evento,
      seq,
      em: agora,
      envelopeId: id,
      empresas,
    }
    t.criar(`${colecaoDoHistorico(ambiente)}/${id}-${seq}`, semVazios(guardado))
  })
}

/**
 * Toda mudança de um documento passa por aqui: a situação, as listas e o histórico seguem-na no mesmo commit. O corpo
 * roda de novo se o documento mudou entretanto; um documento que não existe recusa-se como um link que não abre.
 */
export function naMesa<R>(
  banco: Banco,
  ambiente: string,
  id: string,
  corpo: (mesa: DocumentoNaMesa) => R | Promise<R>,
): Promise<R> {
  const caminho = caminhoDoEnvelope(ambiente, id)
  return banco.transacao(async t => {
    const envelope = await t.ler<Envelope>(caminho)
    if (!envelope) throw linkInvalido()
    const antes = JSON.stringify(envelope)
    const { situacao, eventos: depoisDe = 0 } = envelope
    const agora = new Date().toISOString()
    const novos: NovoEvento[] = []
    const resultado = await corpo({
      envelope,
      agora,
      t,
      anotar: evento => void novos.push(evento),
      signatario(signatarioId) {
        const achado = envelope.signatarios?.find(quem => quem.id === signatarioId)
        if (!achado) throw linkInvalido()
        return achado
      },
    })
    const depois = comDerivados(envelope, agora)
    const desfecho = depois.situacao !== situacao && DO_DESFECHO[depois.situacao]
    if (depois.situacao === 'concluido') depois.concluidoEm ??= agora
    if (depois.situacao === 'selando' && situacao !== 'selando') depois.selagemPedidaEm = agora
    if (desfecho) novos.push({ tipo: desfecho })
    if (!novos.length && JSON.stringify(envelope) === antes && depois.situacao === situacao) return resultado
    const { id: _, ...dados } = depois
    t.gravar(caminho, semVazios({ ...dados, eventos: depoisDe + novos.length }))
    gravarEventos(t, ambiente, depois, novos, { agora, depoisDe })
    return resultado
  })
}
