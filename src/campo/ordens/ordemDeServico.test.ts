/*
 * Checks the life of a service order without a screen or database: reading a damaged record,
 * passing between stages, the deadline clock, recurrence, and building a new order from a
 * contract. Most cases start from one order planned from 08:00 to 12:00 on 4 January 2027 and
 * chain passages on it, so the expected times can be worked out by hand. The long deadline test
 * carries its results from step to step, so its order matters.
 */
import { expect, test } from 'vitest'
import type { Lotacao } from '@/escalas/tipos'
import { MODELOS_PRONTOS } from '../plano/modelosProntos'
import { equipeDoPosto } from './equipeDoPosto'
import { type CadastrosDaOrdem, montarOrdem } from './formulario/montarOrdem'
import { lerOrdem } from './leituraDaOrdem'
import {
  type AceiteDaOrdem,
  errosDaOrdem,
  indicadoresDasOrdens,
  type OrdemServico,
  type PassagemDaOrdem,
  passarOrdem,
  prazoDaOrdem,
  problemasDaPassagem,
  proximaRecorrencia,
} from './ordemDeServico'

/**
 * `errosDaOrdem` returns an entry for each rule, with `texto` false when the rule is met; the
 * empty array makes `flatMap` drop those.
 */
const pendenciasDaOrdem = (ordem: Parameters<typeof errosDaOrdem>[0]) =>
  errosDaOrdem(ordem).flatMap(({ texto }) => texto || [])

const item = (obrigatorio = true, feito = false) => ({ id: 'i', texto: 'Conferir', obrigatorio, feito })
/**
 * The cast allows a partial acceptance: the name is what the passage to "concluida" checks, and
 * the grade feeds the average.
 */
const aceite = { nome: 'Lúcia', nota: 4 } as AceiteDaOrdem
/**
 * Defaults come from `lerOrdem`, so each case names just the fields it is about.
 */
const ordem = (campos: Partial<OrdemServico>): OrdemServico => ({
  ...lerOrdem({ id: 'o', numero: '2027/0001' }),
  inicioPrevisto: '2027-01-04T08:00:00Z',
  fimPrevisto: '2027-01-04T12:00:00Z',
  ...campos,
})
const as = (hora: string) => `2027-01-04T${hora}:00.000Z`

/**
 * Applies the patch as a caller would and returns the whole order, so passages can be chained. A
 * refusal becomes an exception, which lets a case expect it with `toThrow`.
 */
function passar(antes: OrdemServico, para: PassagemDaOrdem['para'], em: string, resto: Partial<PassagemDaOrdem> = {}) {
  const passada = passarOrdem(antes, { para, em, porUid: 'u', por: 'Ana', ...resto })
  if (passada.recusa !== null) throw new Error(passada.recusa)
  return { ...antes, ...passada.patch }
}

test('um registro vazio ou estragado se lê', () => {
  // An unknown stage falls back to "aberta", list entries that cannot be used are dropped, and a
  // contact of the wrong type becomes an empty one.
  expect(lerOrdem({ id: 'x', situacao: 'sumida', checklist: [null, { texto: 'a' }], contato: 3 })).toMatchObject({
    situacao: 'aberta',
    checklist: [],
    contato: { nome: '' },
  })
})

// In the case with four items, the optional one and the one already done do not count, which
// leaves two. The photo is reported in the same answer, so the user sees all the problems at once.
// A forbidden passage, by contrast, is reported alone.
test.each<[Partial<OrdemServico>, OrdemServico['situacao'], string[]]>([
  [{ situacao: 'execucao' }, 'agendada', ['Uma ordem em execução não passa para agendada.']],
  [{ situacao: 'execucao', checklist: [item()] }, 'aceite', ['Falta 1 item obrigatório do checklist.']],
  [
    { situacao: 'execucao', checklist: [item(), item(), item(false), item(true, true)], exigeFotos: true },
    'aceite',
    ['Faltam 2 itens obrigatórios do checklist.', 'Falta a foto de depois do serviço.'],
  ],
  [
    { situacao: 'execucao', exigeAceite: true },
    'concluida',
    ['Esta ordem pede o aceite do cliente antes de concluir.'],
  ],
  [{ situacao: 'aceite', exigeAceite: true }, 'concluida', ['Registre quem aceitou o serviço.']],
  [{ situacao: 'aceite', exigeAceite: true, aceite }, 'concluida', []],
  [{ situacao: 'concluida' }, 'cancelada', ['Uma ordem concluída não passa para cancelada.']],
])('%j para %s', (campos, para, problemas) => expect(problemasDaPassagem(ordem(campos), para)).toEqual(problemas))

test('o motivo tem cinco letras, e quem inicia sem responsável passa a sê-lo', () => {
  const emCurso = passar(ordem({ situacao: 'aberta' }), 'execucao', as('08:00'))
  expect(emCurso).toMatchObject({ responsavelId: 'u', responsavelNome: 'Ana', iniciadaEm: as('08:00'), ativa: true })
  // "chuv " has five characters but four letters once trimmed, so it is refused.
  expect(() => passar(emCurso, 'pausada', as('09:00'), { motivo: 'chuv ' })).toThrow('pelo menos 5 letras')
  // "chuva" satisfies the minimum here, which leaves the unreadable hour as the reason for the
  // refusal.
  expect(() => passar(emCurso, 'pausada', 'ontem', { motivo: 'chuva' })).toThrow('ilegível')
})

test('a pausa e a espera do cliente param o prazo; a entrega atrasada continua atrasada depois do aceite', () => {
  const pausada = passar(ordem({ situacao: 'execucao' }), 'pausada', as('09:00'), { motivo: 'Chuva forte' })
  // Paused at 09:00 and looked at 12:00, the clock has been stopped for 3 h, so the limit moves
  // from 12:00 to 15:00 while the pause is still running.
  expect(prazoDaOrdem(pausada, as('12:00'))).toMatchObject({ limiteEm: as('15:00'), moveu: true, estado: 'vence-logo' })
  const retomada = passar(pausada, 'execucao', as('12:00'))
  // Resuming turns the running pause into a fixed 3 h in `esperaMs`.
  expect(retomada).toMatchObject({ esperaMs: 3 * 3_600_000, pausa: null })

  const entregue = passar(ordem({ situacao: 'execucao', exigeAceite: true }), 'aceite', as('14:00'))
  // Delivered at 14:00 against a 12:00 limit. The answer is 2 h late whatever hour it is looked
  // at, since the delivery stops the count.
  expect(prazoDaOrdem(entregue, as('23:00'))).toMatchObject({ texto: 'Entregue 2h depois do prazo' })
  const concluida = passar(entregue, 'concluida', as('17:00'), { aceite })
  // The client took from 14:00 to 17:00 to accept, and those 3 h are stored as waiting.
  expect(concluida.esperaMs).toBe(3 * 3_600_000)
  // That waiting came after the delivery, so it is taken out again and the limit stays at 12:00.
  // Adding it would give 15:00 and turn a late delivery into one on time.
  expect(prazoDaOrdem(concluida, as('23:00')).estado).toBe('estourada')
  expect(indicadoresDasOrdens([concluida], as('23:00'))).toMatchObject({ noPrazoPct: 0, notaMedia: 4, abertas: 0 })

  // Sent back to execution at 16:00, the order keeps the 2 h the client held it and loses its
  // delivery time, so the clock runs again.
  const devolvida = passar(entregue, 'execucao', as('16:00'))
  expect(devolvida).toMatchObject({ esperaMs: 2 * 3_600_000, executadaEm: null })
  // The item starts out done, to show that reopening unmarks the checklist.
  const reaberta = passar({ ...concluida, checklist: [item(true, true)] }, 'reaberta', as('18:00'), {
    motivo: 'Refazer',
  })
  expect(reaberta).toMatchObject({ aceite: null, concluidaEm: null, ativa: true, checklist: [{ feito: false }] })

  // A janela manda sempre o prazo, e sem os segundos: só outro prazo deixa a espera para trás.
  const comSegundos = { ...reaberta, fimPrevisto: '2027-01-04T12:00:40Z' }
  const agendar = (fimPrevisto: string) => passar(comSegundos, 'agendada', as('18:00'), { fimPrevisto })
  // 12:00:40 and 12:00:00 fall in the same minute, so the deadline counts as unchanged and the 3 h
  // of waiting are kept.
  expect(agendar(as('12:00')).esperaMs).toBe(concluida.esperaMs)
  const comPrazoNovo = agendar('2027-01-05T12:00:00Z')
  // A deadline on another day resets the waiting. Had the old 3 h stayed, the limit would be 15:00
  // and the order would not be late at this hour.
  expect(prazoDaOrdem(comPrazoNovo, '2027-01-05T15:00:00Z').texto).toBe('Atrasada há 3h')
})

// Exactly 24 h before the limit already counts as "vence-logo", while one millisecond earlier is
// still "no-prazo". Both texts say 24h because the time is rounded down to whole minutes.
test.each([
  ['2027-01-03T12:00:00.000Z', 'vence-logo', 'Vence em 24h'],
  ['2027-01-03T11:59:59.999Z', 'no-prazo', 'Vence em 24h'],
  ['2027-01-04T12:40:00Z', 'atrasada', 'Atrasada há 40 min'],
])('em %s, %s', (agora, estado, texto) =>
  expect(prazoDaOrdem(ordem({ situacao: 'agendada' }), agora)).toMatchObject({ estado, texto }),
)

test('a semanal do dia 1, concluída no dia 20, volta no dia 22 com a mesma duração e em branco', () => {
  const feita = ordem({
    recorrenciaDias: 7,
    inicioPrevisto: '2027-01-01T08:00:00Z',
    fimPrevisto: '2027-01-01T18:00:00Z',
    situacao: 'concluida',
    aceite,
    checklist: [item(true, true)],
    respostas: { a: 'b' },
  })
  // 19 days and 2 hours have passed since the start, so two whole weeks are behind and the third
  // step lands on 22 January. The 10 h between start and end are kept.
  const proxima = proximaRecorrencia(feita, '2027-01-20T10:00:00Z')
  expect(proxima).toMatchObject({
    inicioPrevisto: '2027-01-22T08:00:00.000Z',
    fimPrevisto: '2027-01-22T18:00:00.000Z',
    situacao: 'agendada',
    origem: 'recorrente',
    aceite: null,
    respostas: {},
    checklist: [{ feito: false }],
  })
  // The copy has no number, since a new order gets its own when it is saved.
  expect(proxima).not.toHaveProperty('numero')
  expect(proximaRecorrencia({ ...feita, recorrenciaDias: null }, '2027-01-20T10:00:00Z')).toBeNull()
})

test('a ordem nova sai do contrato e do posto, e diz o que falta', () => {
  // "ana" is assigned twice and "saiu" has left, so the team must come out with one person. The
  // spaces around the job title check that it is trimmed.
  const cadastros = {
    contratos: [
      {
        id: 'k',
        numero: 'CT-1',
        clienteId: 'c',
        empresaId: 'e',
        descricao: 'Jardinagem',
        enderecos: [{ postoId: 'p', logradouro: 'Rua A', numero: '10' }],
        planoOperacional: { riscos: ['Abelhas'], contatos: [{ nome: 'Rui', papel: 'fiscal' }] },
      },
    ],
    postos: [{ id: 'p', nome: 'Sede', clienteId: 'c', contratoId: 'k' }],
    clientes: [{ id: 'c', nome: 'Parque', cnpj: '' }],
    lotacoes: ['ana', 'ana', 'saiu'].map(
      funcionarioId => ({ postoId: 'p', funcionarioId, status: 'Ativo' }) as unknown as Lotacao,
    ),
    pessoas: [
      { id: 'ana', nome: 'Ana', cargo: ' Jardineira ' },
      { id: 'saiu', nome: 'Saiu', status: 'Desligado' },
    ],
    modelos: MODELOS_PRONTOS,
  } as unknown as CadastrosDaOrdem
  const nova = montarOrdem({ contratoId: 'k' }, cadastros, Date.parse(as('11:10')))
  expect(nova).toMatchObject({
    modeloId: 'jardinagem',
    postoId: 'p',
    clienteNome: 'Parque',
    empresaId: 'e',
    local: 'Rua A, 10',
    riscos: ['Abelhas'],
    contato: { nome: 'Rui' },
    equipe: [{ id: 'ana', funcao: 'Jardineira' }],
  })
  expect(pendenciasDaOrdem(nova)).toEqual([])
  // The contract's own risks went into the order above, but a model chosen by hand that differs
  // from the contract's service does not take them.
  expect(montarOrdem({ contratoId: 'k', modeloId: 'portaria' }, cadastros, 0).riscos).not.toContain('Abelhas')
  // O posto que o contrato cita primeiro fechou: vale o que ainda abre, se não se disse "Sem posto".
  const [sede] = cadastros.postos
  const mudou = {
    ...cadastros,
    contratos: [
      {
        ...cadastros.contratos[0]!,
        enderecos: [
          { postoId: 'p', logradouro: 'Rua A' },
          { postoId: 'nova', logradouro: 'Rua B' },
        ],
      },
    ],
    postos: [
      { ...sede!, status: 'Inativo' },
      { ...sede!, id: 'nova', nome: 'Nova' },
    ],
  } as CadastrosDaOrdem
  expect(montarOrdem({ contratoId: 'k' }, mudou, 0)).toMatchObject({ postoNome: 'Nova', local: 'Rua B' })
  // An empty `postoId` is a choice, unlike an absent one: no post is filled in, though the address
  // still comes from the contract.
  expect(montarOrdem({ contratoId: 'k', postoId: '' }, mudou, 0)).toMatchObject({ postoNome: '', local: 'Rua B' })
  expect(equipeDoPosto('', cadastros.lotacoes, cadastros.pessoas, '2027-01-04')).toEqual([])
  // Já se disse que em fevereiro o contrato é de outro, com o contato dele: em janeiro a ordem ainda é do Parque.
  const passa = { ...cadastros.contratos[0]!, clienteId: 'novo' }
  // The client "c" holds until 31 January and the order is opened on the 4th, so the earlier value
  // applies instead of "novo".
  const anteriores = [{ campo: 'clienteId', ate: '2027-01-31', valor: 'c' }]
  const deJaneiro = { ...cadastros, contratos: [{ ...passa, anteriores }] }
  expect(montarOrdem({ contratoId: 'k' }, deJaneiro, Date.parse(as('11:10')))).toMatchObject({
    clienteNome: 'Parque',
    contato: { nome: '' },
  })
  const campos = [{ id: 'a', rotulo: 'Cor', tipo: 'texto' as const, obrigatorio: true, opcoes: [] }]
  // Four faults at once; the messages must come out in the order in which `errosDaOrdem` lists its
  // rules.
  const torta = { ...nova, clienteId: '', escopo: 'Trocar (peca a informar)', fimPrevisto: as('01:00'), campos }
  expect(pendenciasDaOrdem(torta)).toEqual([
    'Escolha o cliente.',
    'Complete no texto o que está "(… a informar)".',
    'O prazo final vem antes do início.',
    'Preencha "Cor".',
  ])
})
