/*
 * Checks the folder summary of situacaoDosPapeis against a fixed day, from single-paper states up
 * to completeness, ordering and the cases of people who were readmitted, died or were interns.
 * Records are built in memory from a base person and a document factory, and every case passes the
 * day explicitly, so no result depends on the clock. The list of required papers comes from the
 * real papeisExigidos, so a change there can break these tests too.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '../tipos'
import { type DocumentoDaPessoa, situacaoDosPapeis } from './situacaoDosPapeis'

const hoje = '2026-03-10'
const guarda: Funcionario = { id: 'p', nome: 'Ana', cargo: 'Vigilante Líder', status: 'Ativo' }
/**
 * The defaults describe a document that counts: not archived and with a non-empty arquivoUrl. An
 * empty enviadoEm does no harm while the requirement has no depoisDe, because the upload day is
 * then never read.
 */
const papel = (tipo: string, resto: Partial<DocumentoDaPessoa> = {}): DocumentoDaPessoa => ({
  id: tipo,
  funcionarioId: 'p',
  tipo,
  nome: `${tipo}.pdf`,
  arquivoUrl: 'x',
  caminho: 'x',
  tamanhoBytes: 1,
  contentType: 'application/pdf',
  enviadoPor: '',
  enviadoEm: '',
  observacao: '',
  arquivado: false,
  ...resto,
})

const CARTEIRA = 'cnv'
test.each<[string, Partial<Funcionario>, DocumentoDaPessoa[], string]>([
  ['sem papel', { cnvValidade: '2028-01-01' }, [], 'falta-papel'],
  ['arquivado não conta', {}, [papel(CARTEIRA, { arquivado: true })], 'falta-papel'],
  ['guardada, e a ficha não diz até quando', {}, [papel(CARTEIRA)], 'papel-sem-data'],
  ['a declaração da PF vale pela carteira', { cnvDeclaracaoUrl: 'y', cnvValidade: '2028-01-01' }, [], 'ok'],
  ['vencida', { cnvValidade: '2026-03-09' }, [papel(CARTEIRA)], 'vencido'],
  ['vence hoje', { cnvValidade: hoje }, [papel(CARTEIRA)], 'vencendo'],
  [
    'de quem saiu não se renova',
    { cnvValidade: '2026-01-01', status: 'Desligado', desligamentoEm: '2026-02-01' },
    [papel(CARTEIRA)],
    'ok',
  ],
])('carteira do vigilante: %s', (_, campos, documentos, situacao) => {
  // The case fields are spread over the guard, whose cargo is what brings the cnv requirement into
  // the list; without that item the optional chain would yield undefined and the case would fail.
  const { itens } = situacaoDosPapeis({ ...guarda, ...campos }, documentos, hoje)
  expect(itens.find(({ exigencia }) => exigencia.tipo === CARTEIRA)?.situacao).toBe(situacao)
})

test('a pasta se completa só com os obrigatórios; o que falta vem primeiro', () => {
  const porteiro: Funcionario = { id: 'p', nome: 'Ana', cargo: 'Porteiro', usaVT: true, asoValidade: '2027-01-01' }
  const tres = ['identidade', 'contrato', 'aso'].map(tipo => papel(tipo))
  const faltaUm = situacaoDosPapeis(porteiro, tres, hoje)
  // Four papers are mandatory here (identidade, contrato, aso, vale-transporte) and three are
  // stored, so 3 / 4 gives 75. The missing residencia is optional and does not lower it.
  expect(faltaUm.completo).toBe(75)
  expect(faltaUm.faltando.map(({ exigencia }) => exigencia.tipo)).toEqual(['vale-transporte'])
  // Both are missing, so the tie is broken by the mandatory one coming first.
  expect(faltaUm.itens.map(({ exigencia }) => exigencia.tipo).slice(0, 2)).toEqual(['vale-transporte', 'residencia'])
  expect(situacaoDosPapeis(porteiro, [...tres, papel('vale-transporte')], hoje).completo).toBe(100)
})

test('de quem foi readmitido, o contrato e o exame do emprego anterior já não contam; a carteira, sim', () => {
  const readmitida: Funcionario = {
    ...guarda,
    admissao: '2026-02-02',
    cnvValidade: '2028-01-01',
    contratosAnteriores: [{ admissao: '2023-01-02', desligamentoEm: '2025-12-05', matricula: '1' }],
  }
  // Uploaded two days before the earlier contract ended on 2025-12-05, so they fail the depoisDe
  // test wherever a requirement carries one.
  const antigos = ['contrato', 'aso', 'cnv', 'rescisao'].map(tipo => papel(tipo, { enviadoEm: '2025-12-03T12:00:00Z' }))
  const faltam = (ficha: Funcionario, papeis: DocumentoDaPessoa[]) =>
    situacaoDosPapeis(ficha, papeis, hoje)
      .faltando.map(({ exigencia }) => exigencia.tipo)
      .sort()
  const deNovo = [...antigos, papel('contrato', { enviadoEm: '2026-01-30T12:00:00Z' })]
  expect(faltam(readmitida, deNovo)).toEqual(['antecedentes', 'aso', 'identidade', 'reciclagem'])
  const saiuDeNovo: Funcionario = { ...readmitida, status: 'Desligado', desligamentoEm: '2026-03-02' }
  // For the exit papers the limit is the new admission, 2026-02-02. An upload of 2025-12-12 is
  // later than the old contract's end but still belongs to the earlier exit, so rescisao stays
  // missing.
  expect(faltam(saiuDeNovo, [...deNovo, papel('rescisao', { enviadoEm: '2025-12-12T12:00:00Z' })])).toContain(
    'rescisao',
  )
})

test('de quem morreu não se pede o exame demissional', () => {
  const saiu = { id: 'p', nome: 'Ana', vinculo: 'CLT', status: 'Desligado', desligamentoEm: '2026-02-01' } as const
  const pede = (motivoDesligamento: string) =>
    situacaoDosPapeis({ ...saiu, motivoDesligamento }, [], hoje).itens.some(
      ({ exigencia }) => exigencia.tipo === 'aso-demissional',
    )
  expect(['morte-do-empregado', 'sem-justa-causa'].map(pede)).toEqual([false, true])
})

test('de um estagiário que saiu não se pede o termo de rescisão, que o estágio não tem', () => {
  const saiu = { id: 'p', nome: 'Ana', status: 'Desligado', desligamentoEm: '2026-02-01' } as const
  const pede = (vinculo: string) =>
    situacaoDosPapeis({ ...saiu, vinculo }, [], hoje).itens.some(({ exigencia }) => exigencia.tipo === 'rescisao')
  expect(['Estágio', 'CLT - Prazo Indeterminado'].map(pede)).toEqual([false, true])
})
