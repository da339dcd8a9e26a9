/*
 * Generates the whole demonstration for a fixed day and checks that it agrees with itself: stored
 * states match the rule that computes them, and recorded hashes match the bytes of the files.
 */
import { createHash } from 'node:crypto'
import { codificar } from '@nuvem/comum/valores'
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import type { Acervo } from '@/data/demonstracao/partes'
import { parte } from '../demonstracao'
import { codigoNormalizado, situacaoAtual } from '../envelope/situacao'
import type { Envelope, SituacaoDoEnvelope } from '../tipos'

/**
 * Partial records cast to the full type; the generator gets these twelve whatever it asks the
 * collection stub for.
 */
const fichas = Array.from({ length: 12 }, (_, i) => ({
  id: `pessoa-${i}`,
  nome: `Pessoa ${i}`,
  email: `p${i}@x.com.br`,
  status: 'Ativo',
})) as Funcionario[]

test('um documento em cada estado, e os arquivos são os que o registro diz', () => {
  const gerados = parte.gerar('2026-06-15', (() => fichas) as unknown as Acervo, 'alfa')
  const envelopes = gerados.filter(({ colecao }) => colecao === 'assinaturas')
  expect(envelopes).toHaveLength(60)
  // Everything generated must be encodable as stored values, not just the envelopes.
  expect(() => codificar(gerados.map(({ dados }) => dados))).not.toThrow()
  const conta: Partial<Record<SituacaoDoEnvelope, number>> = {}
  for (const { dados, arquivo } of envelopes) {
    const envelope = dados as unknown as Envelope
    const { situacao, documentos, final, codigoVerificacao } = envelope
    conta[situacao] = (conta[situacao] ?? 0) + 1
    // Midnight of the generated day at the -03:00 offset the examples use.
    expect(situacaoAtual(envelope, '2026-06-15T03:00:00.000Z')).toBe(situacao)
    expect(codigoNormalizado(codigoVerificacao)).toBe(codigoVerificacao)
    // A single file or a list both become a flat list. Order matters: the original first, then the
    // final when there is one.
    const hashes = [arquivo]
      .flat()
      .map(papel => papel && 'bytes' in papel && createHash('sha256').update(papel.bytes).digest('hex'))
    expect(hashes).toEqual([documentos![0]!.hashOriginal, ...(final ? [final.hash] : [])])
  }
  // Sorted keys make the check independent of generation order; a state with no example would be
  // missing here.
  expect(Object.keys(conta).sort()).toEqual(['cancelado', 'concluido', 'em_curso', 'expirado', 'recusado', 'selando'])
  expect(conta.concluido).toBeGreaterThan(25)
})
