/*
 * Exercises the eSocial actions end to end, as the RH user: generate, approve, discard, resend,
 * rectify and exclude. Tests stage a state by writing straight to the database, call the action
 * through pedirAoEsocial, and read the events back. The database is shared by the whole run, so
 * the tests keep apart by using different company ids. Where a trigger is part of what is tested,
 * the write goes through servidor.banco and the test waits for gatilhos.esperar before reading.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { SEMPRE, type ValeDesde } from '@nuvem/comum/anteriores'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test } from 'vitest'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import type { EsocialDaEmpresa } from '@/cadastro/tipos'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { empresaPronta } from '../../empregador/paraTestes'
import type { EventoEsocial } from '../../tipos'
import { aceitarEvento } from './aceite'
import { naMesaDoServidor } from './mesa'

const { servidor } = await entrarNoAmbienteDeTeste('RH')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const RECIBO = `1.1.${'1'.repeat(19)}`
/**
 * Writes through this handle fire no triggers, so a staged state stays as written until an action
 * touches it.
 */
const banco = servidor.banco.semGatilhos()

const pedir = (acao: string, resto: object) => pedirAoEsocial({ acao, ...resto }) as Promise<{ eventoId: string }>
const ler = async (id: string) => (await banco.ler<EventoEsocial>(`${RAIZ}/esocial_eventos/${id}`))!
/**
 * Also serves to create an event that doesn't exist yet, with just the fields the test needs.
 */
const mudar = (id: string, dados: Partial<EventoEsocial>) => banco.mesclar(`${RAIZ}/esocial_eventos/${id}`, dados)
/**
 * Stands in for the government's answer: it reads the event again, so that the acceptance starts
 * from its present state, and calls aceitarEvento directly.
 */
const aceitar = (id: string) =>
  naMesaDoServidor(banco, AMBIENTE_DE_TESTE, async mesa => aceitarEvento(mesa, await ler(id), { recibo: RECIBO }))

/**
 * Calling it again with the same id rewrites the company and its environment but leaves the events
 * there, which lets a test switch environments midway.
 */
async function empresa(id: string, ambiente = 'falso', esocial: EsocialDaEmpresa = {}) {
  // Each write starts again from the company's initial data, not from the last write, so
  // gravar({}) undoes an earlier change. SEMPRE makes the write a correction; a date makes it a
  // change that holds from that day.
  const gravar = (mais: EsocialDaEmpresa, onde = banco, valeDesde: ValeDesde = SEMPRE) =>
    onde.gravar(`${RAIZ}/empresas/${id}`, { ...empresaPronta({ ...esocial, ...mais }, { id }), valeDesde })
  await gravar({})
  await banco.gravar(`${RAIZ}/esocial_config/${id}`, { ambiente })
  return {
    gravar,
    gerar: async (codigo: string, mais = {}) => (await pedir('gerar', { empresaId: id, codigo, ...mais })).eventoId,
    eventos: () => banco.buscar<EventoEsocial>(`${RAIZ}/esocial_eventos`, { filtros: [['empresaId', '==', id]] }),
  }
}

test('uma corrente tem um rascunho só; aceita, muda por alteração, que põe a anterior de lado', async () => {
  const { gerar, gravar, eventos } = await empresa('a')
  // Two simultaneous requests must end in the same draft, not in two events of one corrente.
  const [primeiro, repetido] = await Promise.all([gerar('S-1000'), gerar('S-1000')])
  expect(repetido).toBe(primeiro)
  await gravar({ indDesFolha: '1' })
  // Generating over an open draft refreshes it in place: same id, still version 1, now with
  // indDesFolha '1'.
  expect(await gerar('S-1000')).toBe(primeiro)
  expect(await eventos()).toMatchObject([{ operacao: 'inclusao', versao: 1, entrada: { indDesFolha: '1' } }])

  await mudar(primeiro, { situacao: 'enviado' })
  // Puts indDesFolha back to '0' while the event sent with '1' is on its way. Generation is
  // refused until the answer arrives; after the acceptance the difference becomes version 2, an
  // alteration.
  await gravar({})
  await expect(gerar('S-1000')).rejects.toThrow('a caminho')
  await aceitar(primeiro)
  const segundo = await gerar('S-1000')
  expect(await ler(segundo)).toMatchObject({ operacao: 'alteracao', versao: 2, situacao: 'rascunho' })
  await aceitar(segundo)
  expect((await ler(primeiro)).situacao).toBe('substituido')
  // The accepted version now matches the company's data, so there is nothing to generate.
  await expect(gerar('S-1000')).rejects.toThrow('Nada mudou')
  await expect(pedir('descartar', { eventoId: segundo, motivo: 'engano' })).rejects.toThrow('Só se descarta')
  await expect(pedir('retificar', { eventoId: segundo })).rejects.toThrow('não aceita retificação')
})

test('aprovado fora de ordem, espera; e segue esperando o que foi gerado no lugar do rejeitado', async () => {
  const { gerar, gravar } = await empresa('b')
  const lotacao = await gerar('S-1020')
  const empregador = await gerar('S-1000')
  // The lotação is approved while the employer's S-1000 is still a draft, so it is held back
  // instead of going to the queue.
  await pedir('aprovar', { eventoIds: [lotacao] })
  expect(await ler(lotacao)).toMatchObject({ situacao: 'aguardando_dependencia', dependeDe: [empregador] })

  await mudar(empregador, { situacao: 'rejeitado' })
  // With the same data the rejection would just repeat itself, so a new event needs a change in
  // the company first.
  await expect(gerar('S-1000')).rejects.toThrow('mesmos dados')
  await gravar({ indDesFolha: '1' })
  const novo = await gerar('S-1000')
  // The rejected event keeps the data it was sent with ('0'), and whoever waited for it is passed
  // on to the new one.
  expect(await ler(empregador)).toMatchObject({ situacao: 'descartado', entrada: { indDesFolha: '0' } })
  expect((await ler(lotacao)).dependeDe).toEqual([novo])
})

// The new contract starts on 2026-12-10. A dismissal on 2026-11-20 and the payroll of 2026-10
// belong to the time before it and wait for nothing; an alteration on 2026-12-20 falls inside it
// and waits for the admission.
test.each([
  ['S-2299', { dtDeslig: '2026-11-20' }, '2026-11', []],
  ['S-1200', { perApur: '2026-10' }, '2026-10', []],
  ['S-2206', { dtAlteracao: '2026-12-20' }, '2026-12', ['readmissao']],
])(
  'de quem foi readmitido, o %s de %j espera só pela admissão do seu contrato',
  async (codigo, entrada, competencia, de) => {
    await empresa('q')
    const dela = {
      empresaId: 'q',
      ambiente: 'falso',
      situacao: 'rascunho',
      referencia: { tipo: 'pessoa', funcionarioId: 'zoe' },
    } as const
    const contrato = { dtAdm: '2026-12-10' }
    // Written again for each case, so the admission is back to an open draft whatever the case
    // before did.
    await mudar('readmissao', { ...dela, codigo: 'S-2200', competencia: '2026-12', entrada: { contrato } })
    await mudar(`q${codigo}`, { ...dela, codigo, competencia, entrada })
    await pedir('aprovar', { eventoIds: [`q${codigo}`] })
    expect((await ler(`q${codigo}`)).dependeDe).toEqual(de)
  },
)

test.each([
  ['02', ['licenca']],
  ['07', []],
])(
  'a saída pelo motivo %s espera por %j; descartada a correção da licença, por mais ninguém',
  async (mtvDeslig, de) => {
    await empresa('u')
    const referencia = { tipo: 'pessoa', funcionarioId: 'rui' }
    const dele = {
      empresaId: 'u',
      ambiente: 'falso',
      situacao: 'rascunho',
      competencia: '2026-10',
      referencia,
    } as const
    // The leave ends on 2026-10-16, the day before the dismissal; with the dates equal in both
    // cases, what decides the wait is mtvDeslig.
    const licenca = { inicio: { dtIniAfast: '2026-09-21' }, fim: { dtTermAfast: '2026-10-16' } }
    await mudar('licenca', { ...dele, codigo: 'S-2230', entrada: licenca })
    const doContratoDeAntes = { ...referencia, matricula: 'antiga' }
    // The same leave under another matrícula. It must not show up in dependeDe, neither at
    // approval nor when 'licenca' is discarded and the dependencies are worked out again.
    await mudar('deAntes', { ...dele, codigo: 'S-2230', entrada: licenca, referencia: doContratoDeAntes })
    await mudar(`u${mtvDeslig}`, { ...dele, codigo: 'S-2299', entrada: { dtDeslig: '2026-10-17', mtvDeslig } })
    await pedir('aprovar', { eventoIds: [`u${mtvDeslig}`] })
    expect((await ler(`u${mtvDeslig}`)).dependeDe).toEqual(de)
    await pedir('descartar', { eventoId: 'licenca', motivo: 'já se corrigiu no portal' })
    expect((await ler(`u${mtvDeslig}`)).dependeDe).toEqual([])
  },
)

test('quem esperava por um evento que o governo excluiu espera pelo que veio no lugar dele', async () => {
  const { gerar } = await empresa('o')
  const daEmpresa = { empresaId: 'o', ambiente: 'falso', competencia: '2024-01' } as const
  // Written by hand to match the key of the S-1000 that gerar will make. With another key the new
  // event would belong to a different corrente and 'espera' would not be passed on to it.
  const chave = 'S-1000|falso|o|empresa_2024-01'
  await mudar('sumido', { ...daEmpresa, codigo: 'S-1000', situacao: 'excluido', recibo: RECIBO, chave })
  await mudar('espera', { ...daEmpresa, codigo: 'S-1210', situacao: 'rascunho', dependeDe: ['sumido'] })
  const novo = await gerar('S-1000')
  expect((await ler('espera')).dependeDe).toEqual([novo])
})

test('o reenvio monta de novo com o cadastro de agora, se nada lhe falta', async () => {
  const { gerar, gravar } = await empresa('c')
  const eventoId = await gerar('S-1020')
  await mudar(eventoId, { situacao: 'rejeitado', idEvento: 'ID1', ocorrencias: [{ codigo: '1', descricao: 'x' }] })
  // An empty fpas leaves the event impossible to build: the resend fails with the pendency that
  // names the field, and works once the field is filled.
  await gravar({ fpas: '' })
  await expect(pedir('reenviar', { eventoId })).rejects.toMatchObject({ pendencias: [{ chave: 'empresa.fpas' }] })
  await gravar({ fpas: '507' })
  await pedir('reenviar', { eventoId })
  const reenviado = await ler(eventoId)
  expect(reenviado).toMatchObject({ ocorrencias: [], entrada: { fpas: '507' } })
  // A resend is a new event to the government, so the old occurrences are cleared and the old
  // idEvento is not reused.
  expect(reenviado.idEvento).not.toBe('ID1')
})

test('a mudança da empresa faz o rascunho da alteração, e desfazê-la o cancela', async () => {
  const { gerar, gravar, eventos } = await empresa('d')
  await aceitar(await gerar('S-1020'))
  // Saves through the database with triggers and waits for them; reading earlier could miss the
  // draft they create. The list is sorted because the search promises no order.
  const depoisDe = async (esocial: EsocialDaEmpresa) => {
    await gravar(esocial, servidor.banco)
    await servidor.gatilhos.esperar()
    return (await eventos()).map(({ situacao, operacao }) => `${situacao} ${operacao}`).sort()
  }
  expect(await depoisDe({ fpas: '507' })).toEqual(['aceito inclusao', 'rascunho alteracao'])
  // Going back to the accepted data leaves the alteration with nothing to say, so it is cancelled
  // rather than left as a draft.
  expect(await depoisDe({})).toEqual(['aceito inclusao', 'cancelado alteracao'])
})

test('a inclusão recusada de quem já estava no governo volta como alteração', async () => {
  const { gerar, gravar } = await empresa('j')
  const eventoId = await gerar('S-1000')
  await mudar(eventoId, { situacao: 'rejeitado' })
  // Saved without triggers, so it is the resend itself that works out the operation again, on the
  // same event.
  await gravar({ jaNoGoverno: { desde: '2024-01' } })
  await pedir('reenviar', { eventoId })
  expect((await ler(eventoId)).operacao).toBe('alteracao')
})

// Moving the start of validity cancels both events and leaves new drafts, so the S-1005 already
// approved needs approval again. With classTrib empty the S-1000 can't be replaced: its draft is
// cancelled, and the S-1005 must go on waiting instead of being released for lack of someone to
// wait for.
test.each<[string, EsocialDaEmpresa, string[]]>([
  [
    'de validade',
    { iniValid: '2025-01' },
    ['S-1000 cancelado', 'S-1000 rascunho', 'S-1005 cancelado', 'S-1005 rascunho'],
  ],
  ['e fica incompleta', { classTrib: '' }, ['S-1000 cancelado', 'S-1005 aguardando_dependencia']],
])('a empresa muda %s: o aprovado não sai na frente do empregador', async (_, mudanca, esperado) => {
  const { gerar, gravar, eventos } = await empresa(`k${esperado.length}`)
  await gerar('S-1000')
  // Approved with the S-1000 still a draft, so it starts out waiting.
  await pedir('aprovar', { eventoIds: [await gerar('S-1005')] })
  await gravar(mudanca, servidor.banco)
  await servidor.gatilhos.esperar()
  expect((await eventos()).map(({ codigo, situacao }) => `${codigo} ${situacao}`).sort()).toEqual(esperado)
})

test('o que mudou na empresa com a tabela a caminho vira alteração depois do aceite', async () => {
  const { gerar, gravar, eventos } = await empresa('l')
  const eventoId = await gerar('S-1020')
  // No trigger fires here, so the draft keeps fpas '515' and is approved with it although the
  // company already says '507'.
  await gravar({ fpas: '507' })
  await pedir('aprovar', { eventoIds: [eventoId] })
  // In the 'falso' environment the event is accepted without the test calling aceitar; that
  // acceptance is what brings up the pending difference as a version 2 draft.
  await servidor.gatilhos.esperar()
  expect((await eventos()).sort((a, b) => a.versao! - b.versao!)).toMatchObject([
    { situacao: 'aceito', entrada: { fpas: '515' } },
    { situacao: 'rascunho', operacao: 'alteracao', entrada: { fpas: '507' } },
  ])
})

// Each expected line reads start of validity, operation, situation and indDesFolha. The first line
// stays untouched by the dated change, and the second is an inclusion in all three cases, even
// when the first is an alteration because the company was already with the government.
test.each<[string, EsocialDaEmpresa, string[]]>([
  ['nova', {}, ['2024-01 inclusao aceito 0', '2027-01 inclusao rascunho 1']],
  [
    'de outro sistema',
    { jaNoGoverno: { desde: '2024-01' } },
    ['2024-01 alteracao aceito 0', '2027-01 inclusao rascunho 1'],
  ],
  [
    'que já estava no governo antes do outro sistema',
    { jaNoGoverno: { desde: '2025-03' } },
    ['2024-01 alteracao aceito 0', '2027-01 inclusao rascunho 1'],
  ],
])(
  'a mudança com data de uma empresa %s abre outra linha no governo; a correção altera a que vale',
  async (qual, esocial, linhas) => {
    const { gerar, gravar, eventos } = await empresa(`m${qual.length}`, 'falso', esocial)
    await aceitar(await gerar('S-1000'))
    await aceitar(await gerar('S-1005'))
    // Hides the outer mudar inside this test: this one changes the company, with triggers, and
    // returns its S-1000 lines.
    const mudar = async (mais: EsocialDaEmpresa, valeDesde: ValeDesde) => {
      await gravar(mais, servidor.banco, valeDesde)
      await servidor.gatilhos.esperar()
      return (await eventos())
        .filter(({ codigo }) => codigo === 'S-1000')
        .map(
          ({ entrada, operacao, situacao }) => `${entrada?.iniValid} ${operacao} ${situacao} ${entrada?.indDesFolha}`,
        )
        .sort()
    }
    expect(await mudar({ indDesFolha: '1' }, '2027-01-01')).toEqual(linhas)
    // The dated change touches nothing the S-1005 carries, so there is still a single one, with
    // the operation it had.
    expect((await eventos()).filter(({ codigo }) => codigo === 'S-1005')).toMatchObject([
      { operacao: linhas[0]!.split(' ')[1] },
    ])
    const daNova = (await eventos()).find(({ situacao }) => situacao === 'rascunho')!
    await aceitar(daNova.id)
    // A correction without a date goes to the line in force from 2027-01, as an alteration back to
    // '0'; the one from 2024-01 gets no new event.
    expect(await mudar({}, SEMPRE)).toEqual([linhas[0], '2027-01 alteracao rascunho 0', '2027-01 inclusao aceito 1'])
  },
)

test('a linha que uma mudança com data abre na tabela só segura a folha dos meses em que já vale', async () => {
  const { gerar, gravar, eventos } = await empresa('n')
  await aceitar(await gerar('S-1000'))
  await gravar({ indDesFolha: '1' }, servidor.banco, '2027-01-01')
  await servidor.gatilhos.esperar()
  const nova = (await eventos()).find(({ situacao }) => situacao === 'rascunho')!
  const doMes = { situacao: 'rascunho', empresaId: 'n', ambiente: 'falso' } as const
  // The new line holds from 2027-01. The payroll of 2026-12 comes before it and goes free, the one
  // of 2027-01 waits, and the admission doesn't wait even in the same month.
  for (const [codigo, competencia, dependeDe] of [
    ['S-2200', '2027-01', []],
    ['S-1200', '2026-12', []],
    ['S-1200', '2027-01', [nova.id]],
  ] as const) {
    await mudar(`n${codigo}${competencia}`, { ...doMes, codigo, competencia })
    await pedir('aprovar', { eventoIds: [`n${codigo}${competencia}`] })
    expect((await ler(`n${codigo}${competencia}`)).dependeDe).toEqual(dependeDe)
  }
})

test('a linha de um mês que ainda não chegou espera por ele na fila, e desfeita a mudança já não vai', async () => {
  const { gerar, gravar, eventos } = await empresa('p', 'restrita')
  await aceitar(await gerar('S-1000'))
  // A year this far off keeps the month in the future on whatever day the test runs.
  const mudarEm2099 = async (esocial: EsocialDaEmpresa) => {
    await gravar(esocial, servidor.banco, '2099-01-01')
    await servidor.gatilhos.esperar()
    return (await eventos()).find(({ entrada }) => entrada?.iniValid === '2099-01')!
  }
  const { id } = await mudarEm2099({ indDesFolha: '1' })
  await pedir('aprovar', { eventoIds: [id] })
  await servidor.gatilhos.esperar()
  // Approved, but with no attempt made: it stays in the queue until its month comes. Undoing the
  // change still cancels it from there.
  expect(await ler(id)).toMatchObject({ situacao: 'na_fila', tentativas: 0 })
  expect((await mudarEm2099({})).situacao).toBe('cancelado')
})

test('descartado o cadastro que o governo já tinha, ninguém fica à espera da mudança que só vale daqui a anos', async () => {
  const { gerar, gravar } = await empresa('r', 'restrita')
  const eventoId = await gerar('S-1000')
  await gravar({ indDesFolha: '1' }, servidor.banco, '2099-01-01')
  await servidor.gatilhos.esperar()
  // With the first S-1000 discarded, the open one is the line from 2099-01. The admission must not
  // take it as its employer and wait for decades.
  await pedir('descartar', { eventoId, motivo: 'o governo já o tem' })
  await mudar('radmissao', { situacao: 'rascunho', codigo: 'S-2200', empresaId: 'r', ambiente: 'restrita' })
  await pedir('aprovar', { eventoIds: ['radmissao'] })
  expect((await ler('radmissao')).dependeDe).toEqual([])
})

test('excluir faz um S-3000 só, e o aceite dele apaga o evento', async () => {
  await empresa('e')
  const referencia = { tipo: 'pessoa', cpf: '52998224725' }
  await mudar('alvo', {
    codigo: 'S-2230',
    situacao: 'aceito',
    recibo: RECIBO,
    empresaId: 'e',
    ambiente: 'falso',
    referencia,
  })
  const excluir = (motivo: string) => pedir('excluir', { eventoId: 'alvo', motivo })
  // A motive this short is refused before any S-3000 is made.
  await expect(excluir('não')).rejects.toThrow('motivo')
  const { eventoId } = await excluir('não houve')
  // Asking again while the exclusion is open returns the same S-3000, not a second one.
  expect((await excluir('não houve')).eventoId).toBe(eventoId)
  // The receipt and the CPF come from the target event, not from the request.
  expect(await ler(eventoId)).toMatchObject({
    situacao: 'rascunho',
    entrada: { nrRecEvt: RECIBO, cpfTrab: referencia.cpf },
  })
  await expect(pedir('retificar', { eventoId: 'alvo' })).rejects.toThrow('em aberto')
  // Accepting the S-3000 is what turns the target into 'excluido'; until then it is still
  // accepted, but can't be rectified.
  await aceitar(eventoId)
  expect((await ler('alvo')).situacao).toBe('excluido')
})

test('nada nasce nem segue com o eSocial desligado, noutro ambiente, ou por conta do sistema anterior', async () => {
  await expect((await empresa('f', 'desligado')).gerar('S-1000')).rejects.toThrow('desligado')
  // In production, a company already with the government is for consultation only, and the refusal
  // must leave no event behind.
  const doAnterior = await empresa('g', 'producao', { jaNoGoverno: { desde: '2020-01' } })
  await expect(doAnterior.gerar('S-1005')).rejects.toThrow('só consulta')
  expect(await doAnterior.eventos()).toEqual([])

  const doEnsaio = await (await empresa('h')).gerar('S-1000')
  // Same company, now in production: the draft made in 'falso' must not be approved there.
  const { gerar } = await empresa('h', 'producao')
  await expect(pedir('aprovar', { eventoIds: [doEnsaio] })).rejects.toThrow('outro ambiente')
  await banco.gravar(`${RAIZ}/funcionarios/ana`, { nome: 'Ana', empresaId: 'g' })
  // Ana belongs to company 'g' and the request is for 'h', so the reference is refused.
  await expect(gerar('S-1000', { referencia: { tipo: 'pessoa', funcionarioId: 'ana' } })).rejects.toThrow('não é desta')
})

test('quem só cuida de outra empresa não age sobre o evento pelo id', async () => {
  const eventoId = await (await empresa('i')).gerar('S-1000')
  // Restricts RH to company 'a' and is not undone, so a test placed after this one would run with
  // that limit.
  await banco.mesclar(`${RAIZ}/usuarios/${servidor.uids.RH}`, { permissoes: { empresasPermitidas: ['a'] } })
  const pagina = await abrirPagina(servidor, 'RH')
  onTestFinished(() => pagina.fechar())
  // One payload serves the five actions: aprovar reads eventoIds, the others eventoId.
  const chamar = noServidor<typeof import('../../servidor/esocialAcao.funcao')>('esocialAcao', { nuvem: pagina.nuvem })
  for (const acao of ['aprovar', 'descartar', 'reenviar', 'retificar', 'excluir'])
    await expect(chamar({ acao, eventoId, eventoIds: [eventoId], motivo: 'engano' })).rejects.toThrow('não alcança')
})
