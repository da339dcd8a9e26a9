/*
 * Checks the release of rubrics from form to configuration, the replacement of an earlier release,
 * the mode suggested for a name, and the wording of a notice. The release cases go through the
 * form's own functions, so they also cover how typed text is converted.
 */
import { expect, test } from 'vitest'
import { avisoDasNaoLancaveis } from './frasesDasRubricas'
import { jeitoSugerido } from './jeitoSugerido'
import { comALiberacao, montarRubricaLancavel } from './liberarRubrica'
import { rubricaDeTeste } from './paraTestes'
import { abrirFormulario, type FormularioDaRubrica, liberacaoDoFormulario } from './tela/formulario'

const linha = rubricaDeTeste('7', 'Comissão', { natRubr: '1207' })
/**
 * Starts from the form as it opens for linha, so each case states just the fields it changes.
 */
const liberar = (form: Partial<FormularioDaRubrica>) =>
  montarRubricaLancavel({
    ...liberacaoDoFormulario({ ...abrirFormulario(linha.dados), ...form }),
    linha,
    quem: 'Marta',
    agora: '',
  })

// A text means a refusal that contains it, an object a partial match on cfg. "1,005" fails for its
// third decimal, "ok" for having fewer than 5 letters, and motivos without comMotivos are dropped.
test.each<[Partial<FormularioDaRubrica>, object | string]>([
  [
    { jeito: 'horas', adicional: '62,5', valorCentavos: 100 },
    { modo: 'horas', adicionalPct: 62.5 },
  ],
  [{ jeito: 'horas', adicional: 'meia' }, 'vai de 0 a 400%'],
  [{ jeito: 'percentual', percentual: 'dez' }, 'O percentual tem de ser'],
  [{ jeito: 'percentual', percentual: '1,005' }, 'O percentual tem de ser'],
  [{ jeito: 'fixo' }, 'Diga o valor fixo'],
  [
    { jeito: 'fixo', valorCentavos: 4_500 },
    { valorPadraoCentavos: 4_500, recorrentePorPadrao: true },
  ],
  [{ motivos: 'meta do mês\nok', comMotivos: true }, 'Motivo curto demais: "ok"'],
  [{ motivos: 'meta do mês' }, { modo: 'informado', motivosPadrao: [] }],
])('liberar com %j', (form, esperado) =>
  expect(liberar(form)).toMatchObject(
    typeof esperado === 'string' ? { erro: expect.stringContaining(esperado) } : { cfg: esperado },
  ),
)

test('liberar de novo troca só a da mesma empresa, no mesmo lugar', () => {
  const antiga = liberar({}).cfg!
  const nova = liberar({ jeito: 'dias' }).cfg!
  // Only the company differs, so this entry must survive untouched; toEqual also checks that nova
  // took the first place.
  const daOutra = { ...antiga, empresaId: 'sul' }
  expect(comALiberacao([antiga, daOutra], nova)).toEqual([nova, daOutra])
})

test.each([
  ['Horas extras', '1003', 'ponto', null],
  ['H.E 62,5% do evento', '1099', 'horas', 62.5],
  ['Hora extra do evento', '1099', 'horas', 50],
  ['Diária de viagem', '1650', 'dias', null],
  ['Anuênio 1%', '1206', 'percentual', 1],
  ['Diferença mensal', '1000', 'fixo', null],
])('o jeito de "%s"', (nome, natRubr, esperado, pct) => {
  const { jeito, adicionalPct, percentual } = jeitoSugerido(rubricaDeTeste('1', nome, { natRubr }).dados)
  // No case here fills both percentages, so one expected column serves the two.
  expect([jeito, adicionalPct ?? percentual]).toEqual([esperado, pct])
})

test('o aviso das que não se lançam concorda em número', () =>
  expect(avisoDasNaoLancaveis({ informativas: 1, mistura: 2 })).toMatch(
    /^3 rubricas ainda não podem ser lançadas: 1 é informativa \(serve .*\) e 2 têm uma mistura .*corrigidas, elas/,
  ))
