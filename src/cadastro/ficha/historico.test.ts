/*
 * Checks how history records of a person's file become readable text, from single values and lists
 * up to the summary line and the day heading. The tables feed raw strings to the reading
 * functions, with TUDO or SEM_SALARIO deciding whether money may appear. The last two tests cover
 * the writing side, contarMudancaDaFicha, which decides what a record keeps and in what order.
 * Expected times are three hours behind UTC.
 */
import { expect, test } from 'vitest'
import { lerRegistroDaFicha, resumoDaLista, rotuloDoDia, textoDoValorDaFicha } from './historico'
import { contarMudancaDaFicha, type MudancaDaFicha, type RegistroDaFicha } from './registroDoHistorico'
import { rotuloDoCampoDaFicha } from './rotulosDoHistorico'

const TUDO = { podeVerSalario: true }
const SEM_SALARIO = { podeVerSalario: false }

const registro = (mudancas: MudancaDaFicha[], tipo: RegistroDaFicha['tipo'] = 'mudou'): RegistroDaFicha => ({
  id: 'r',
  fichaId: 'ana',
  tipo,
  mudancas,
  cortadas: 0,
  mexeuNoBanco: false,
  quando: '2024-03-01T12:00:00.000Z',
})
const mudou = (campo: string, de: string, para: string): MudancaDaFicha => ({ campo, de, para })

// campoNovo reaches the fallback that judges text by its shape: a bare day, an instant (01:30 UTC
// is 22:30 the day before) or an address. The last row is JSON cut in the middle, which can't be
// parsed and gets a fixed sentence.
test.each([
  ['admissao', '2024-03-01', '01/03/2024'],
  ['campoNovo', '2024-03-01', '01/03/2024'],
  ['campoNovo', '2024-03-02T01:30:00.000Z', '01/03/2024, 22:30'],
  ['campoNovo', 'https://exemplo.com/a.pdf', 'arquivo'],
  ['salarioCentavos', '250000', 'R$ 2.500,00'],
  ['salarioCentavos', '', '—'],
  ['usaVT', '', 'Não'],
  ['experienciaDias', '1', '1 dia'],
  ['esocial.grauInstr', '07', 'Ensino médio completo'],
  ['empresaId', 'e1', 'empresa (nome indisponível)'],
  ['vigenciasContratuais', '[{"aPartirDe":"20', 'lista alterada (grande demais para mostrar aqui)'],
])('%s "%s" se lê "%s"', (campo, valor, texto) => expect(textoDoValorDaFicha(campo, valor, TUDO)).toBe(texto))

test('a empresa de que a pessoa veio só não existe para quem as vê todas', () => {
  // null means the company is gone, false that the reader may not know its name; the two must not
  // be confused.
  const lida = (nome: null | false) => textoDoValorDaFicha('empresaId', 'e1', { ...TUDO, nomeDaEmpresa: () => nome })
  expect([null, false].map(nome => lida(nome as null | false))).toEqual([
    'empresa que não existe mais',
    'empresa (nome indisponível)',
  ])
})

// 470 centavos times 2 trips gives the R$ 9,40, and five dependants show three names and 2 more.
// An object is not a list, so it gives null and not a text.
test.each([
  [
    'valeTransporte.cartoes',
    [{ operadora: 'jae', numero: '123456789' }, { inativo: true }],
    'Jaé nº ···6789; Cartão (inativo)',
  ],
  [
    'valeTransporte.trechos',
    [{ descricao: 'Ônibus 474 — Jacaré', tarifaCentavos: 470, viagensDia: 2 }],
    'Ônibus 474 · R$ 9,40 por dia',
  ],
  ['esocial.dependentes', ['A', 'B', 'C', 'D', 'E'].map(nome => ({ nome })), 'A; B; C e mais 2'],
  ['filhosSalarioFamilia', [{}, {}], '2 filhos'],
  ['juntouFichas', [], 'nenhum'],
  ['juntouFichas', { a: 1 }, null],
])('o resumo de %s', (campo, valor, resumo) => expect(resumoDaLista(campo, JSON.stringify(valor))).toBe(resumo))

test('quem não vê salários não os lê em lugar nenhum: nem no valor, nem dentro de listas e de objetos', () => {
  const { itens } = lerRegistroDaFicha(
    registro([
      mudou('salarioCentavos', '200000', '250000'),
      mudou('descontosRecorrentes', '', '[{"descricao":"Plano","valorCentavos":9900}]'),
      mudou('beneficioExcecao', '', '{"motivo":"acordo","vrValorDiaCentavos":4200}'),
      mudou('antesDaReadmissao.salarioCentavos', '', '200000'),
    ]),
    SEM_SALARIO,
  )
  // The amounts inside the list and the object vanish while their words stay. Only the salary,
  // hidden on both sides, gets the "alterado" suffix.
  expect(itens.map(({ de, para }) => [de, para])).toEqual([
    ['(valor oculto)', '(valor oculto — alterado)'],
    ['—', 'Plano'],
    ['—', 'motivo: acordo'],
  ])
})

const TRECHOS = mudou('valeTransporte.trechos', '[]', '[{}]')

// Going from empty to "nao" is no change for the reader, since both mean no. In the last row conta
// comes in last and is named first.
test.each<[string, RegistroDaFicha, string]>([
  ['o cadastro', registro([mudou('nome', '', 'Ana')], 'cadastrou'), 'Cadastrou a ficha'],
  ['um campo', registro([mudou('cargo', 'Vigia', '')]), 'Tirou: Cargo'],
  ['a foto', registro([mudou('fotoUrl', 'https://a/1', 'https://a/2')]), 'Trocou a foto'],
  ['só o que é técnico', registro([mudou('postoId', 'p1', 'p2')]), 'Ajuste interno do sistema'],
  ['um "não" que passou a estar escrito', registro([mudou('usaVT', '', 'nao')]), 'Ajuste interno do sistema'],
  ['a rota', registro([TRECHOS, mudou('valeTransporte.rotaResumo', '', '474')]), 'Incluiu: Rota do vale-transporte'],
  [
    'quatro campos, a conta primeiro',
    registro([mudou('nome', 'A', 'B'), mudou('cargo', 'A', 'B'), mudou('uf', 'RJ', 'SP'), mudou('conta', '1', '2')]),
    'Alterou 4 informações: Conta, Nome, UF e mais 1',
  ],
])('o resumo de quem mudou %s', (_, entrada, resumo) => expect(lerRegistroDaFicha(entrada, TUDO).resumo).toBe(resumo))

test.each([
  ['apelidoDeGuerra', 'apelido de guerra', 'Outros', 'texto'],
  ['esocial.jornada.qtdHrsSem', 'Jornada do contrato · horas por semana', 'eSocial', 'texto'],
  ['valeTransporte.rotaCalculadaEm', 'Vale-transporte · rota calculada em', 'Benefícios', 'oculto'],
])('o campo %s se chama "%s"', (campo, rotulo, secao, formato) =>
  expect(rotuloDoCampoDaFicha(campo)).toMatchObject({ rotulo, secao, formato }),
)

test('ontem é o dia do calendário, e não 24 horas', () => {
  // In local time this is 00:30 on the 5th; 02:50 UTC is 23:50 on the 4th, so 40 minutes earlier
  // is already "Ontem".
  const agora = '2024-03-05T03:30:00Z'
  expect(
    ['2024-03-05T03:10:00Z', '2024-03-05T02:50:00Z', '2024-03-01T12:00:00Z'].map(d => rotuloDoDia(d, agora)),
  ).toEqual(['Hoje', 'Ontem', 'Sexta-feira, 01/03/2024'])
})

// A difference only in case and accents is not a change of name.
test.each([
  ['Maria Lima', 'Maria Silva', 'Maria Lima'],
  ['MARIA JOSE LIMA', 'Maria José Lima', undefined],
  [undefined, 'Maria Silva', undefined],
])('de "%s" para "%s", o nome de antes é "%s"', (antes, depois, nomeAnterior) =>
  expect(
    contarMudancaDaFicha({ id: 'maria', antes: { nome: antes! }, depois: { nome: depois } }, null, 0)?.nomeAnterior,
  ).toBe(nomeAnterior),
)

test('oitenta campos por entrada, e a conta bancária nunca fica de fora', () => {
  const campos = Object.fromEntries(Array.from({ length: 84 }, (_, i) => [`campo${i}`, i]))
  const entrada = contarMudancaDaFicha(
    {
      id: 'ana',
      antes: { criadoEm: 1 },
      depois: { ...campos, conta: '9', anteriores: [{ campo: 'campo1', ate: '2026-11-30', valor: 0 }] },
    },
    null,
    0,
  )
  // 84 numbered fields plus conta make 85; 80 are kept and 5 counted as cut. conta is put first
  // though it comes after the numbered ones.
  expect(entrada).toMatchObject({ cortadas: 5, mexeuNoBanco: true, origem: 'sistema' })
  expect((entrada!.mudancas as MudancaDaFicha[])[0]!.campo).toBe('conta')
})
