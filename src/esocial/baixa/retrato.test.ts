/*
 * Checks how loose events become one portrait and what of it may reach the ficha. Events are built
 * in memory, with no server.
 */
import { expect, test } from 'vitest'
import { fichaPronta } from '../admissao/paraTestes'
import { dadosParaAFicha } from './comparacao'
import { retratoNoGoverno } from './retratoNoGoverno'
import type { DadosBaixados } from './tipos'

const CPF = '12345678909'
/**
 * Position sets identity: the first event gets receipt `r0` and the earliest arrival, the next
 * `r1` one day later. The day has a single digit slot, so keep to nine events. The `!` only quiets
 * the type; the result can still be null.
 */
const retrato = (...conteudos: DadosBaixados[]) =>
  retratoNoGoverno(
    CPF,
    conteudos.map((dados, i) => ({
      id: '',
      idEvento: '',
      empresaId: '',
      situacao: 'baixado',
      nrRec: `r${i}`,
      dhRecepcao: `2026-01-0${i + 1}`,
      dados,
    })),
  )!
/**
 * The dependent count is deliberately not a number, to show that it is saved as 0.
 */
const trabalhador = { nome: 'ANA DE LIMA', estCiv: '2', dependentesIrrf: 'abc' }
const ADMISSAO: DadosBaixados = {
  tipo: 'admissao',
  v: {
    matricula: '2',
    dtAdm: '2025-01-02',
    trabalhador,
    contrato: { salarioCentavos: 1, jornada: { tpJornada: '2' } },
  },
}

// The cadastral change falls for predating the readmission. The first contract change is recent
// enough but names matrícula 1, so it falls too. The last names none and counts, which leaves one
// change and a jornada merged from two events.
test('o que mudou noutro vínculo não cobre a readmissão', () =>
  expect(
    retrato(
      { tipo: 'admissao', v: { matricula: '1', dtAdm: '2020-01-02' } },
      { tipo: 'alteracaoCadastral', v: { dtAlteracao: '2022-05-01', trabalhador: { estCiv: '1' } } },
      ADMISSAO,
      {
        tipo: 'alteracaoContratual',
        v: { matricula: '1', dtAlteracao: '2025-06-01', contrato: { salarioCentavos: 9 } },
      },
      { tipo: 'alteracaoContratual', v: { dtAlteracao: '2025-07-01', contrato: { jornada: { qtdHrsSem: 40 } } } },
    ),
  ).toMatchObject({
    trabalhador: { estCiv: '2' },
    contrato: { salarioCentavos: 1, jornada: { tpJornada: '2', qtdHrsSem: 40 } },
    alteracoes: 1,
  }))

// The older admission arrives last, as `r1`, yet `r0` wins because its admission date is later.
test('a admissão antiga que se corrigiu há pouco não passa à frente da readmissão', () =>
  expect(retrato(ADMISSAO, { tipo: 'admissao', v: { matricula: '1', dtAdm: '2020-01-02' } })).toMatchObject({
    matricula: '2',
    reciboDaAdmissao: 'r0',
  }))

// The exclusion points to the admission by its receipt, `r0`. The payroll alone is enough for a
// portrait, but with two matrículas neither is picked.
test('excluída a admissão, sobra a folha', () => {
  const exclusao: DadosBaixados = { tipo: 'exclusao', v: { nrRecEvt: 'r0' } }
  expect(retrato(ADMISSAO, exclusao)).toBeNull()
  expect(
    retrato(ADMISSAO, exclusao, { tipo: 'remuneracao', v: { perApur: '2025-02', matriculas: ['1', '2'] } }),
  ).toMatchObject({ matricula: null, reciboDaAdmissao: null })
})

// Salary is only for comparing and the portrait has no bairro, so two of the four choices go
// through.
test('só vai à ficha o escolhido que pode ir, e nunca à de outro CPF', () => {
  const gravados = (cpf: string) =>
    dadosParaAFicha(
      fichaPronta({ cpf }),
      retrato(ADMISSAO),
      ['nome', 'dependentesIrrf', 'salarioCentavos', 'bairro'],
      {},
      '',
    ).dados
  expect(gravados('123.456.789-09')).toEqual({ nome: 'Ana de Lima', dependentesIrrf: 0 })
  expect(gravados('529.982.247-25')).toEqual({})
})
