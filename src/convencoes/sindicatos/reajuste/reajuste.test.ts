import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import type { Rescisao } from '@/afastamentos/rescisao/rescisaoConfirmada'
import type { Funcionario } from '@/cadastro/tipos'
import { somarDias } from '@/data/calendario/dias'
import type { Lotacao } from '@/escalas/tipos'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { Instrumento } from '../../instrumentos'
import { acordo, convencao, ligadas, versoes } from '../../regua/paraTestes'
import { cadastrosDeTeste, vigilante } from '../paraTestes'
import { calculadoraDoReajuste, versaoDoReajuste } from './linhasDoReajuste'
import { diferencasDeQuemSaiu } from './quemSaiu'
import { registrarReajuste } from './registrarReajuste'

const HOJE = '2026-06-10'
const CCT = convencao('cct', { versoes: versoes({ reajuste: { percentual: 5 }, bibliotecaConvencaoId: 'tabela' }) })
const calcular = (ficha: Funcionario, outros: Instrumento[] = [], config = {}) =>
  calculadoraDoReajuste(cadastrosDeTeste([CCT, ...outros], [ficha], config), CCT, CCT.versoes![0]!)(ficha)
const mudou = (aPartirDe: string, motivo: string, muda: object = { salarioCentavos: 200_010 }) => ({
  vigenciasContratuais: [
    { aPartirDe, motivo, muda, antes: { salarioCentavos: 150_000, cargo: 'Vigia' }, em: aPartirDe },
  ],
})
const travada = (texto: string) => ({ situacao: 'travada', pedido: null, trava: expect.stringContaining(texto) })

test.each<[string, Partial<Funcionario>, object]>([
  ['o percentual', {}, { novoCentavos: 210_011, pedido: { aPartirDe: HOJE, dtEf: '2026-01-01', motivo: 'dissidio' } }],
  ['o piso, quando é maior', { salarioCentavos: 170_000 }, { novoCentavos: 190_000, peloPiso: true }],
  ['o dissídio do ano passado não impede', mudou('2025-02-01', 'dissidio'), { situacao: 'entra' }],
  ['já reajustado', mudou('2026-02-01', 'dissidio'), travada('Já tem o reajuste')],
  ['promovido na vigência', mudou('2026-02-01', 'promocao'), travada('O salário mudou')],
  ['com outra mudança hoje', mudou(HOJE, 'funcao', { cargo: 'Vigilante' }), travada('outra mudança')],
  ['admitido na vigência', { admissao: '2026-01-01' }, travada('Admissão')],
  ['sem salário', { salarioCentavos: 0 }, travada('sem salário')],
])('reajuste: %s', (_, campos, linha) => expect(calcular(vigilante('a', campos))).toMatchObject(linha))

const saiu = (id: string, desligamentoEm: string, resto = {}) =>
  vigilante(id, { status: 'Desligado', desligamentoEm, ...resto })

function diferencas(pessoas: Funcionario[], confirmadas: Rescisao[] = [], hoje = HOJE) {
  const lotacao = { postoId: 'p1', status: 'Encerrado' } as unknown as Lotacao
  const lotacoes = new Map(pessoas.map(({ id }) => [id, [{ ...lotacao, id, funcionarioId: id }]]))
  const cadastros = { ...cadastrosDeTeste([CCT], pessoas), hoje }
  return diferencasDeQuemSaiu(cadastros, { lotacoes, confirmadas }, CCT, CCT.versoes![0]!)
}

test('quem saiu na vigência, antes de o reajuste se registrar, aparece à parte com a diferença do mês', () => {
  const pessoas = [
    vigilante('ativa'),
    saiu('antes', '2025-12-31'),
    saiu('em-maio', '2026-05-20'),
    saiu('promovida', '2026-05-20', { salarioCentavos: 300_000, ...mudou('2026-03-01', 'promocao') }),
    saiu('reajustada', '2026-05-20', mudou('2026-02-01', 'dissidio')),
  ]
  expect(diferencas(pessoas)).toEqual([
    { id: 'em-maio', nome: 'em-maio', saiuEm: '2026-05-20', diferencaCentavos: 10_001 },
    { id: 'promovida', nome: 'promovida', saiuEm: '2026-05-20', diferencaCentavos: 40_000, ate: '2026-02-28' },
  ])
})

test('de quem foi readmitido, o contrato que acabou na vigência também conta, com o salário e o acerto de então', () => {
  const voltou = (id: string, desligamentoEm: string, vigenciasContratuais: object[] = []) => {
    const antes = { salarioCentavos: 200_010 }
    const comeco = {
      aPartirDe: somarDias(desligamentoEm, 1),
      motivo: 'outro',
      muda: { salarioCentavos: 300_000 },
      antes,
      em: '2026-05-01',
    }
    return vigilante(id, {
      admissao: '2026-05-01',
      salarioCentavos: 300_000,
      contratosAnteriores: [{ admissao: '2024-01-10', desligamentoEm, matricula: '1', rescisaoId: `termo-${id}` }],
      vigenciasContratuais: [...vigenciasContratuais, comeco] as Funcionario['vigenciasContratuais'],
    })
  }
  const pessoas = [
    voltou('com-aviso', '2026-03-10'),
    voltou('antes', '2025-12-31'),
    voltou('reajustada', '2026-03-10', mudou('2026-02-01', 'dissidio').vigenciasContratuais),
  ]
  const confirmadas = [{ id: 'termo-com-aviso', origem: { dataProjetada: '2026-04-12' } }] as Rescisao[]
  expect(diferencas(pessoas, confirmadas)).toEqual([
    { id: 'com-aviso', nome: 'com-aviso', saiuEm: '2026-03-10', diferencaCentavos: 10_001, avisoAte: '2026-04-12' },
  ])
})

test('o aviso indenizado conta como tempo de serviço: o reajuste que começa no meio dele é devido nos dias que faltavam', () => {
  const avisos = {
    'aviso-passa': ['2025-12-20', '2026-01-22'],
    'aviso-acaba-antes': ['2025-11-20', '2025-12-31'],
    'pediu-demissao': ['2025-12-20', null],
    'saiu-depois': ['2026-05-20', '2026-06-22'],
    retificada: ['2025-12-20', '2026-01-22', '2026-01-01'],
  } as const
  const pessoas = Object.entries(avisos).map(([id, [saiuEm]]) => saiu(id, saiuEm, { rescisaoId: `termo-${id}` }))
  const confirmadas = Object.entries(avisos).map(([id, [, dataProjetada, corrigida]]) => ({
    id: `termo-${id}`,
    origem: { dataProjetada },
    ...(corrigida && { origemRetificada: { dataProjetada: corrigida } }),
  })) as Rescisao[]
  const quem = (id: string, saiuEm: string) => ({ id, nome: id, saiuEm, diferencaCentavos: 10_001 })
  expect(diferencas([...pessoas, saiu('sem-termo', '2025-12-20')], confirmadas)).toEqual([
    { ...quem('aviso-passa', '2025-12-20'), avisoAte: '2026-01-22', soNoAviso: { dias: 22, centavos: 7_334 } },
    { ...quem('retificada', '2025-12-20'), avisoAte: '2026-01-01', soNoAviso: { dias: 1, centavos: 333 } },
    { ...quem('saiu-depois', '2026-05-20'), avisoAte: '2026-06-22' },
  ])
  expect(diferencas(pessoas, confirmadas, '2025-12-28')).toEqual([])
})

test('quem segue um acordo só recebe o reajuste da convenção com a soma ligada, e se o acordo não tem o seu', () => {
  const ficha = vigilante('a')
  expect(calcular(ficha, [acordo('act')])).toBeNull()
  expect(calcular(ficha, [acordo('act')], ligadas('soma'))).toMatchObject({ novoCentavos: 210_011 })
  expect(calcular(ficha, [acordo('act', { reajuste: { percentual: 9 } })], ligadas('soma'))).toMatchObject({
    situacao: 'sem-mudanca',
  })
})

test('o rascunho e a versão sem percentual nem tabela não têm prévia', () => {
  const lista = [
    ...versoes({ reajuste: { percentual: 0 } }),
    ...versoes({ reajuste: { percentual: 5 } }, { situacao: 'rascunho' }),
  ]
  expect(versaoDoReajuste(convencao('c', { versoes: lista }), HOJE)).toBeNull()
})

test('a ficha que mudou ou sumiu depois da prévia fica de fora, e registrar de novo não soma outra vez', async () => {
  const { servidor } = await entrarNoAmbienteDeTeste('RH')
  const ficha = (id: string) => `orgs/${AMBIENTE_DE_TESTE}/funcionarios/${id}`
  await servidor.banco.gravar(ficha('a'), { ...vigilante('a') })
  await servidor.banco.gravar(ficha('b'), { ...vigilante('b', { salarioCentavos: 250_000 }) })
  const linhas = ['a', 'b', 'c'].map(id => calcular(vigilante(id))!)
  await expect(registrarReajuste(linhas, calcular, HOJE)).rejects.toThrow(
    '1 reajuste(s) registrado(s). Ficaram de fora: b: a ficha mudou desde a prévia; c: a ficha não existe mais.',
  )
  await expect(registrarReajuste(linhas.slice(0, 1), calcular, HOJE)).rejects.toThrow('(Já tem o reajuste')
  expect(await servidor.banco.ler(ficha('a'))).toMatchObject({
    salarioCentavos: 210_011,
    vigenciasContratuais: [{ dtEf: '2026-01-01' }],
  })
})
