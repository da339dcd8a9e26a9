import { expect, test } from 'vitest'
import { SEM_PASTA } from '../../organizar/pastas'
import type { Envelope, Signatario } from '../../tipos'
import { type AcaoEmLote, alvosDaAcaoEmLote } from './acoesEmLote'
import { type FiltroDosEnvelopes, filtrarEnvelopes } from './filtrarEnvelopes'

/**
 * One minute after the deadline of 'vencido' and ten days before the default one, so just that
 * document is expired.
 */
const AGORA = Date.parse('2026-12-10T12:00:00.000Z')

const pessoa = (nome: string, dados: Partial<Signatario> = {}) =>
  ({ id: nome, nome, papel: 'assinar', ...dados }) as Signatario

/**
 * By default a document in progress, within its deadline and with one person yet to answer;
 * `dados` comes last so that a case can override a field.
 */
const documento = (id: string, dados: Partial<Envelope> = {}): Envelope => ({
  id,
  titulo: id,
  situacao: 'em_curso',
  criadoEm: '2026-12-01T12:00:00.000Z',
  prazoEm: '2026-12-20T02:59:59.999Z',
  criadoPorNome: 'Rosana',
  signatarios: [pessoa('Joao Lima')],
  ...dados,
})

/**
 * 'RHX' begins like 'RH' without being inside it, which would catch a plain prefix comparison.
 * Only 'da-noite' has a `modo`, so the others exercise the default kind.
 */
const TODOS: readonly Envelope[] = [
  documento('contrato', { pasta: 'RH/Admissão', etiquetas: ['urgente'] }),
  documento('vencido', { pasta: 'RHX', prazoEm: '2026-12-10T11:59:00.000Z', criadoEm: '2026-11-30T12:00:00.000Z' }),
  // À 1h de Greenwich ainda é o dia anterior aqui.
  documento('da-noite', { pasta: 'RH', modo: 'ciencia', criadoEm: '2026-12-05T01:00:00.000Z' }),
  documento('arquivado', { arquivadoEm: '2026-12-02T12:00:00.000Z', criadoPorNome: 'Caio' }),
]

/**
 * `de` and `ate` are left out, which means no date limits.
 */
const SEM_FILTRO: FiltroDosEnvelopes = {
  aba: 'documentos',
  situacao: 'todas',
  pasta: '',
  etiqueta: '',
  remetente: '',
  modo: 'todos',
  busca: '',
}

// `toEqual` compares order as well, so the first row also checks the sorting: 5 December, 1
// December, 30 November. No folder and 'Caio' both expect nothing because the one document that
// fits either is archived, and this tab leaves it out.
test.each<[string, Partial<FiltroDosEnvelopes>, string[]]>([
  ['do mais novo, sem os arquivados', {}, ['da-noite', 'contrato', 'vencido']],
  ['os arquivados', { aba: 'arquivados' }, ['arquivado']],
  ['o que venceu há um minuto já é expirado', { situacao: 'expirado' }, ['vencido']],
  ['a pasta e as de dentro, sem a vizinha', { pasta: 'RH' }, ['da-noite', 'contrato']],
  ['sem pasta', { pasta: SEM_PASTA }, []],
  ['a etiqueta', { etiqueta: 'urgente' }, ['contrato']],
  ['quem enviou', { remetente: 'Caio' }, []],
  ['sem modo gravado é assinatura', { modo: 'assinatura' }, ['contrato', 'vencido']],
  ['de um dia ao mesmo dia, no relógio daqui', { de: '2026-12-04', ate: '2026-12-04' }, ['da-noite']],
  ['uma data pela metade não conta', { de: '2026-1' }, ['da-noite', 'contrato', 'vencido']],
  ['todas as palavras, onde estiverem', { busca: ' joão  admissao ' }, ['contrato']],
])('o filtro traz %s', (_, filtro, ids) =>
  expect(filtrarEnvelopes(TODOS, { ...SEM_FILTRO, ...filtro }, AGORA).map(({ id }) => id)).toEqual(ids),
)

// 'lembrar' reaches the archived document too, since its rule looks at the situation and the
// pending answers, not at `arquivadoEm`; just 'vencido' is skipped.
test.each<[AcaoEmLote, string[], string]>([
  ['arquivar', ['contrato', 'vencido', 'da-noite'], 'já está arquivado'],
  ['restaurar', ['arquivado'], 'não está arquivado'],
  ['lembrar', ['contrato', 'da-noite', 'arquivado'], 'não está em curso ou ninguém falta responder'],
])('%s em lote só alcança a quem serve, e diz por que pulou os outros', (acao, ids, motivo) => {
  const { alvos, pulados } = alvosDaAcaoEmLote(acao, TODOS, AGORA)
  expect(alvos.map(({ id }) => id)).toEqual(ids)
  // Nothing may vanish between the two lists: restoring reaches one of the four, so three must be
  // reported.
  expect(pulados).toHaveLength(TODOS.length - ids.length)
  // The set reduces the reasons to the distinct ones, so this requires a single reason for all
  // those skipped.
  expect(new Set(pulados.map(pulado => pulado.motivo))).toEqual(new Set([motivo]))
})
