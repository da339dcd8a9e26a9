import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco, Registro } from '@nuvem/servidor/banco'
import { compararTexto } from '@/data/texto/basico'
import type { Ator } from '@/sessao/permissoes/ator'
import { estaNaLixeira } from '../../envelope/guarda'
import { jaRespondeu, quemEstaNaVez, situacaoAtual } from '../../envelope/situacao'
import { chavesDeBusca } from '../../servidor/naMesa'
import type { Envelope, Signatario, SituacaoDoEnvelope } from '../../tipos'

/** Os mais recentes: quem assina os espelhos pela empresa responde a milhares por ano. */
const MAXIMO_DE_RESPONDIDOS = 200

const ENCERRADAS: readonly SituacaoDoEnvelope[] = ['selando', 'concluido', 'recusado', 'cancelado', 'expirado']

/** O documento, e a pessoa que nele é quem pergunta. */
export interface MeuDocumento {
  envelope: Registro<Envelope>
  eu: Signatario
}

/** Quem pergunta acha-se pela conta, ou pela ficha dela: um e-mail escrito num documento pode ser de qualquer um. */
export const chavesDoAtor = ({ uid, portal, perfil }: Pick<Ator, 'uid' | 'portal' | 'perfil'>): string[] =>
  chavesDeBusca({ usuarioId: uid, funcionarioId: portal?.funcionarioId ?? perfil?.funcionarioId ?? null })

/** A mesma pessoa pode assinar por si e pela empresa. */
const partesDe = ({ signatarios = [] }: Pick<Envelope, 'signatarios'>, chaves: readonly string[]): Signatario[] =>
  signatarios.filter(quem => chavesDeBusca(quem).some(chave => chaves.includes(chave)))

/** A parte que ela tem de responder agora, se é a vez dela. */
export function minhaVez(envelope: Envelope, chaves: readonly string[], agora: string): Signatario | undefined {
  if (estaNaLixeira(envelope) || situacaoAtual(envelope, agora) !== 'em_curso') return undefined
  return partesDe({ signatarios: quemEstaNaVez(envelope) }, chaves)[0]
}

/** A quem já respondeu, para baixar a cópia, e a quem tem a vez. */
export const minhaParte = (envelope: Envelope, chaves: readonly string[], agora: string): Signatario | undefined =>
  estaNaLixeira(envelope)
    ? undefined
    : (minhaVez(envelope, chaves, agora) ?? partesDe(envelope, chaves).find(quem => jaRespondeu(quem)))

const porPrazo = (a: MeuDocumento, b: MeuDocumento): number =>
  (a.envelope.prazoEm ?? '9').localeCompare(b.envelope.prazoEm ?? '9') ||
  compararTexto(a.envelope.titulo, b.envelope.titulo)

export interface MeusDocumentos {
  pendentes: MeuDocumento[]
  respondidos: MeuDocumento[]
}

/** O que espera por uma pessoa, e o que ela já respondeu. */
export async function documentosDaPessoa(
  banco: Banco,
  ambiente: string,
  chaves: readonly string[],
  agora = new Date().toISOString(),
): Promise<MeusDocumentos> {
  const achados = new Map<string, Registro<Envelope>>()
  const buscar = async (chave: string, situacao: SituacaoDoEnvelope, limite?: number) => {
    const filtros: Filtro[] = [
      ['pessoas', 'array-contains', chave],
      ['situacao', '==', situacao],
    ]
    const envelopes = await banco.buscar<Envelope>(`orgs/${ambiente}/assinaturas`, {
      filtros,
      ...(limite && { ordem: [['mudouEm', 'desc']], limite }),
    })
    for (const envelope of envelopes) achados.set(envelope.id, envelope)
  }
  await Promise.all(
    chaves.flatMap(chave => [
      buscar(chave, 'em_curso'),
      ...ENCERRADAS.map(situacao => buscar(chave, situacao, MAXIMO_DE_RESPONDIDOS)),
    ]),
  )
  const vivos = [...achados.values()].filter(envelope => !estaNaLixeira(envelope))
  const pendentes = vivos.flatMap(envelope => {
    const eu = minhaVez(envelope, chaves, agora)
    return eu ? [{ envelope, eu }] : []
  })
  const respondidos = vivos.flatMap(envelope =>
    partesDe(envelope, chaves)
      .filter(jaRespondeu)
      .slice(0, 1)
      .map(eu => ({ envelope, eu })),
  )
  return {
    pendentes: pendentes.sort(porPrazo),
    respondidos: respondidos
      .sort((a, b) => (b.eu.respondeuEm ?? '').localeCompare(a.eu.respondeuEm ?? ''))
      .slice(0, MAXIMO_DE_RESPONDIDOS),
  }
}
