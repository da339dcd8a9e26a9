import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { novoId } from '@nuvem/comum/caminhos'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { chaveDaContaQuePaga } from '@/financeiro/remessa/contaQuePaga'
import { lerTitulosDosEventos } from '../livros/servidor/lerTitulosDosEventos'
import { DIARIAS_POR_ARQUIVO } from '../pagar/elegibilidade'
import { idDaPresenca, type PresencaDeEvento, type RemessaDeEvento } from '../tiposDaNoite'
import { valorPagoDaDiaria } from './estadoDasDiarias'
import { lerRetornoCnab240 } from './lerRetornoCnab240'
import { situacaoDasOcorrencias } from './ocorrenciasDoBanco'
import { retornoDoBanco } from './paraTestes'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = 'orgs/alfa'
const [admin, financeiro, operacao] = await Promise.all([
  abrirPagina(servidor, 'Admin'),
  abrirPagina(servidor, 'Financeiro'),
  abrirPagina(servidor, 'Operacional'),
])
afterAll(() => servidor.fechar())

const gerar = (de: typeof admin) =>
  noServidor<typeof import('../pagar/servidor/gerarRemessaDeDiarias.funcao')>('gerarRemessaDeDiarias', {
    nuvem: de.nuvem,
  })
const agir = (de: typeof admin) =>
  noServidor<typeof import('./servidor/acaoDaRemessa.funcao')>('acaoDaRemessa', { nuvem: de.nuvem })
const porFora = noServidor<typeof import('../pagar/servidor/pagarDiariasPorFora.funcao')>('pagarDiariasPorFora', {
  nuvem: admin.nuvem,
})
const corrigir = noServidor<typeof import('../pagar/servidor/acaoDasDiarias.funcao')>('acaoDasDiarias', {
  nuvem: financeiro.nuvem,
})

const conta = (cnpj: string) => ({ nomeEmpresa: 'Grupo', cnpj, bancoCodigo: '001', agencia: '1234', conta: '567890' })
const NOSSA = conta('11222333000181')
const OUTRA = conta('45723174000110')
const DO_341 = { ...NOSSA, bancoCodigo: '341' }
const CHAVES = { ana: 'ana@x.example', rui: 'rui@x.example', bia: 'bia@x.example', leo: 'leo@x.example' }

const presenca = (prestadorId: string) => ({
  eventoId: 'n',
  localId: 'l',
  localNome: 'Arena',
  data: '2026-03-14',
  prestadorId,
  prestadorNome: prestadorId,
  cpf: '52998224725',
  funcao: 'Copa',
  diariaCentavos: 15_000,
  entradaEm: '2026-03-14T23:00:00.000Z',
  saidaEm: '2026-03-15T08:00:00.000Z',
  pagamento: 'pendente',
})
const guardar = async (...pares: [string, string][]) => {
  for (const [id, pessoa] of pares) await banco.gravar(`${RAIZ}/eventos_presencas/${id}`, presenca(pessoa))
}
const diaria = (id: string) => banco.ler<PresencaDeEvento>(`${RAIZ}/eventos_presencas/${id}`)
const estadoDe = async (...ids: string[]) => Promise.all(ids.map(async id => (await diaria(id))!.pagamento))

async function gerarArquivo(
  chave: string,
  presencaIds: string[],
  daConta = NOSSA,
  total = 15_000 * presencaIds.length,
  arquivosNaoPagos: string[] = [],
  chavesConferidas: string[] = [],
) {
  const resposta = await gerar(financeiro)({
    acao: 'gerar',
    chave,
    presencaIds,
    contaQuePaga: chaveDaContaQuePaga(daConta),
    dataPagamento: hoje(),
    totalVistoCentavos: total,
    arquivosNaoPagos,
    chavesConferidas,
    de: '2026-03-01',
    ate: '2026-03-31',
  })
  if (!('arquivo' in resposta)) throw new Error('sem arquivo')
  const remessas = await banco.buscar<RemessaDeEvento>(`${RAIZ}/eventos_remessas`)
  const remessa = remessas.find(({ arquivo }) => arquivo === resposta.arquivo.nomeArquivo)!
  return { ...resposta.arquivo, remessa }
}
const importar = (conteudo: string) =>
  agir(admin)({ acao: 'importar', nomeArquivo: 'PIX.RET', conteudo }).then(({ retorno }) => retorno!)
/** Os Pix de uma remessa, ou só alguns. */
const reparar = (
  { remessa }: { remessa: RemessaDeEvento },
  reparo: 'devolver' | 'marcar_paga' | 'voltou',
  { motivo = 'o extrato mostra', etiquetas = Object.keys(remessa.vinculos) } = {},
) => agir(admin)({ acao: 'reparar', remessaId: remessa.id, reparo, motivo, etiquetas })

beforeAll(async () => {
  await banco.gravar(`${RAIZ}/config/remessa`, { contas: [NOSSA, OUTRA, DO_341] })
  const noite = { nome: '', localId: 'l', localNome: 'Arena', data: '2026-03-14', vagas: [], escalados: [] }
  await banco.gravar(`${RAIZ}/eventos/n`, { ...noite, status: 'Encerrado' })
  for (const [id, pixChave] of Object.entries(CHAVES))
    await banco.gravar(`${RAIZ}/prestadores/${id}`, { nome: id, pixChave })
})

test('o veredicto do banco: nada passa por pago sem que ele o diga, nem se recusa o que ele ainda pode pagar', () => {
  const casos: [banco: string, codigos: string, situacao: string, incerto?: true][] = [
    ['001', '', 'agendado'],
    ['001', 'BD', 'agendado'],
    ['001', '00', 'pago'],
    ['001', '00 ZA', 'pago'],
    ['001', 'BF', 'rejeitado'],
    ['001', 'PJ', 'rejeitado'],
    ['001', 'AG ZA', 'rejeitado'],
    ['001', '00 AG', 'rejeitado', true],
    ['001', 'Q7', 'rejeitado', true],
    ['001', 'PD', 'rejeitado', true],
    // As mesmas letras, noutro banco.
    ['001', 'AE', 'rejeitado'],
    ['341', 'AE', 'agendado'],
    ['341', 'SS', 'rejeitado'],
    ['001', 'SS', 'rejeitado', true],
    ['341', 'BD CD', 'rejeitado', true],
    ['237', '5A', 'agendado'],
    ['237', '5F', 'rejeitado'],
  ]
  for (const [banco, codigos, situacao, incerto] of casos) {
    const lido = situacaoDasOcorrencias(codigos.split(' ').filter(Boolean), banco)
    expect([banco, codigos, lido.situacao, lido.incerto]).toEqual([banco, codigos, situacao, incerto])
  }
})

test('lê o retorno com qualquer fim de linha, ou sem nenhum; a própria remessa não é um retorno', async () => {
  await guardar(['l1', 'ana'])
  const { conteudo } = await gerarArquivo('leitura', ['l1'])
  const retorno = retornoDoBanco(conteudo, ['00'])
  const lido = lerRetornoCnab240(retorno)
  expect(lido).toMatchObject({
    bancoCodigo: '001',
    cnpjPagador: '11222333000181',
    ehRetorno: true,
    pagamentos: [{ cpf: '52998224725', valorCentavos: 15_000, situacao: 'pago' }],
  })
  expect(lido.geradoEmISO).toMatch(/T10:15:00$/)
  for (const outro of [retorno.replaceAll('\r', ''), retorno.replaceAll('\r\n', '')])
    expect(lerRetornoCnab240(outro)).toEqual(lido)
  expect(lerRetornoCnab240(conteudo).ehRetorno).toBe(false)
  expect(lerRetornoCnab240('lixo')).toMatchObject({ ehRetorno: false, pagamentos: [] })
  // Também o de uma noite com centenas de pagamentos.
  await expect(importar(conteudo.repeat(50))).rejects.toThrow('não é um RETORNO')
  await expect(importar(retorno.slice(0, 480))).rejects.toThrow('não tem nenhum pagamento')
  expect(await estadoDe('l1')).toEqual(['em_remessa'])
})

test('o retorno paga um, devolve o recusado à fila e espera o agendado; o de outra empresa e a segunda vez não mudam nada', async () => {
  await guardar(['a1', 'ana'], ['a2', 'ana'], ['b1', 'rui'], ['b2', 'bia'])
  const { conteudo, remessa, totalRegistros } = await gerarArquivo('lote', ['a1', 'a2', 'b1', 'b2'])
  expect(totalRegistros).toBe(3)
  await guardar(['x1', 'ana'])
  await gerarArquivo('outra', ['x1'], OUTRA)

  const retorno = retornoDoBanco(conteudo, ['00', 'AG', 'BD'])
  const trocado = retorno.replaceAll('11222333000181', '45723174000110')
  expect((await importar(trocado)).semDono).toHaveLength(3)
  expect(await estadoDe('a1', 'b1', 'b2', 'x1')).toEqual(Array(4).fill('em_remessa'))

  await expect(agir(financeiro)({ acao: 'apagarCanceladas' })).rejects.toMatchObject({ code: 'permission-denied' })
  expect(await importar(retorno)).toMatchObject({
    pagos: [{ nome: 'ana' }],
    recusados: [{ nome: 'rui' }],
    agendados: [{ nome: 'bia' }],
    semDono: [],
  })
  expect(await estadoDe('a1', 'a2', 'b1', 'b2', 'x1')).toEqual(['pago', 'pago', 'pendente', 'em_remessa', 'em_remessa'])
  expect(await diaria('b1')).toMatchObject({
    pagamentoRetornoMotivo: expect.stringContaining('inválido'),
    remessaId: null,
  })
  const antes = await banco.ler(`${RAIZ}/eventos_remessas/${remessa.id}`)
  expect(await importar(retorno)).toMatchObject({ repetidos: 3, pagos: [] })
  expect(await banco.ler(`${RAIZ}/eventos_remessas/${remessa.id}`)).toEqual(antes)

  // Um arquivo mais velho não desfaz; o mais novo fecha a remessa.
  expect(await importar(retornoDoBanco(conteudo, ['00', 'AG', 'AG'], '090000'))).toMatchObject({ maisAntigos: 1 })
  await importar(retornoDoBanco(conteudo, ['00', 'AG', '00'], '180000'))
  expect(await estadoDe('b2')).toEqual(['pago'])
  expect(await banco.ler(`${RAIZ}/eventos_remessas/${remessa.id}`)).toMatchObject({ status: 'conciliada' })
})

test('cada banco tem as suas letras: só volta à fila quem este recusou de certeza', async () => {
  await guardar(['i1', 'ana'], ['i2', 'rui'], ['i3', 'bia'], ['i4', 'leo'])
  const ids = ['i1', 'i2', 'i3', 'i4']
  const valores = [150_00, 160_00, 170_00, 180_00]
  for (const [i, diariaCentavos] of valores.entries())
    await banco.atualizar(`${RAIZ}/eventos_presencas/${ids[i]}`, { diariaCentavos })
  const { conteudo } = await gerarArquivo('do-341', ids, DO_341, 660_00)
  const { alertas } = await importar(retornoDoBanco(conteudo, ['AE', 'BDCD', '00', 'SS']))
  expect(alertas).toEqual([expect.stringContaining('não se sabe se vai pagar a rui.')])
  expect(await estadoDe(...ids)).toEqual(['em_remessa', 'em_remessa', 'pago', 'pendente'])
  // Pedidas as quatro, o arquivo seguinte só leva a recusada.
  expect(await gerarArquivo('seguinte', ids, DO_341, 180_00)).toMatchObject({ totalRegistros: 1 })
})

test('a resposta que ninguém entende não paga nem devolve: avisa uma vez, e o retorno seguinte decide', async () => {
  await guardar(['u1', 'ana'], ['u2', 'rui'], ['u3', 'bia'], ['u4', 'leo'])
  const [pagaAMao, daRemessa] = [await gerarArquivo('a-mao', ['u4']), await gerarArquivo('q7', ['u1', 'u2', 'u3'])]
  const { conteudo, remessa } = daRemessa
  const [, , daBia] = Object.keys(remessa.vinculos)
  await reparar(daRemessa, 'devolver', { etiquetas: [daBia!] })
  const retorno = retornoDoBanco(conteudo, ['Q7', 'Q7', 'Q7'])
  const motivo = 'por conferir no banco: código Q7 (não consta no manual)'
  expect(await importar(retorno)).toMatchObject({
    agendados: [{ motivo }, { motivo }, { motivo }],
    recusados: [],
    alertas: [
      expect.stringMatching(/^bia: o banco ainda vai pagar/),
      'O banco respondeu "código Q7 (não consta no manual)", e não se sabe se vai pagar a ana, rui. As diárias ficam na remessa: veja no banco e, em "ver Pix a Pix", use "Marcar como pagos" ou "Devolver à fila".',
    ],
  })
  expect(await estadoDe('u1', 'u2')).toEqual(['em_remessa', 'em_remessa'])
  expect(await importar(retorno)).toMatchObject({ repetidos: 3, alertas: [] })
  await importar(retornoDoBanco(conteudo, ['00', 'AG', 'AG'], '180000'))
  expect(await estadoDe('u1', 'u2')).toEqual(['pago', 'pendente'])

  await reparar(pagaAMao, 'marcar_paga')
  expect((await importar(retornoDoBanco(pagaAMao.conteudo, ['Q7']))).alertas).toEqual([
    expect.stringMatching(/^leo: foi dado como pago à mão .*o banco respondeu "código Q7.*"O dinheiro voltou"/),
  ])
})

test('importados ao contrário, o retorno que diz pago vale sobre o de depois que ninguém entende, e não sobre a recusa', async () => {
  await guardar(['o1', 'ana'], ['o2', 'rui'], ['o3', 'bia'])
  const { conteudo } = await gerarArquivo('ao-contrario', ['o1', 'o2', 'o3'])
  await importar(retornoDoBanco(conteudo, ['Q7', 'AG', 'Q7'], '180000'))
  const antigo = await importar(retornoDoBanco(conteudo, ['00', '00', 'BD'], '090000'))
  expect(antigo).toMatchObject({ pagos: [{ nome: 'ana' }], maisAntigos: 2 })
  expect(await estadoDe('o1', 'o2', 'o3')).toEqual(['pago', 'pendente', 'em_remessa'])
})

test('devolvido à fila e pago pelo banco sai da fila; já em outra remessa, avisa do pagamento em dobro', async () => {
  await guardar(['d1', 'ana'], ['d2', 'rui'])
  const gerada = await gerarArquivo('dobro', ['d1', 'd2'])
  const { conteudo, remessa } = gerada
  await expect(reparar(gerada, 'devolver', { motivo: 'não' })).rejects.toThrow()
  expect((await reparar(gerada, 'devolver')).frase).toMatch(/^2 Pix devolvido/)
  expect((await reparar(gerada, 'devolver')).recusas).toHaveLength(2)
  const deNovo = await gerarArquivo('dobro-de-novo', ['d2'])
  const lido = await importar(retornoDoBanco(conteudo, ['00', '00']))
  expect(lido.alertas).toEqual([expect.stringMatching(/^rui: .*risco de pagamento em dobro/)])
  expect(await estadoDe('d1', 'd2')).toEqual(['pago', 'em_remessa'])
  // O banco recusa o segundo Pix: a pessoa já recebeu o primeiro, e não entra num terceiro.
  await importar(retornoDoBanco(deNovo.conteudo, ['AG']))
  expect(await diaria('d2')).toMatchObject({ pagamento: 'pago', remessaId: remessa.id })
})

test('paga, devolvida pelo banco e paga outra vez: sai uma vez dos livros, e o retorno antigo já não a dá por paga', async () => {
  await guardar(['v1', 'ana'], ['v2', 'rui'])
  const antes = await gerarArquivo('ida', ['v1', 'v2'])
  const doPix = (id: string, { vinculos }: RemessaDeEvento) => Object.keys(vinculos).find(um => vinculos[um] === id)!
  const voltou = (id: string) => reparar(antes, 'voltou', { etiquetas: [doPix(id, antes.remessa)] })
  expect((await voltou('v1')).recusas).toEqual([expect.stringContaining('ainda não consta como pago')])
  const retorno = retornoDoBanco(antes.conteudo, ['00', '00'])
  await importar(retorno)
  expect((await voltou('v1')).frase).toMatch(/^1 Pix devolvido/)
  expect(await diaria('v1')).toMatchObject({ pagamento: 'pendente', remessaId: null, pagoEm: null })
  expect(await banco.ler(`${RAIZ}/eventos_remessas/${antes.remessa.id}`)).toMatchObject({ status: 'conciliada' })

  for (const dito of [retorno, retornoDoBanco(antes.conteudo, ['AG', '00'], '180000')])
    expect(await importar(dito)).toMatchObject({ repetidos: 2, alertas: [] })
  expect(await estadoDe('v1', 'v2')).toEqual(['pendente', 'pago'])

  const depois = await gerarArquivo('volta', ['v1'])
  await importar(retornoDoBanco(depois.conteudo, ['00']))
  expect(await diaria('v1')).toMatchObject({ pagamento: 'pago', remessaId: depois.remessa.id })
  const { despesas } = await lerTitulosDosEventos(banco, 'alfa', { de: '2026-03', ate: '2026-03' }, hoje())
  expect(despesas.filter(({ id }) => id === 'v1')).toMatchObject([{ status: 'Pago', valorPagoCentavos: 15_000 }])
  expect((await voltou('v1')).recusas).toHaveLength(1)
})

test('o dinheiro que volta tira da diária o Pix que voltou, e nunca o que ainda a paga', async () => {
  const pago = ({ conteudo }: { conteudo: string }) => importar(retornoDoBanco(conteudo, ['00']))

  // Devolvida, ou cancelada, e paga assim mesmo: é este Pix que a paga.
  for (const id of ['r1', 'r2']) {
    await guardar([id, 'ana'])
    const unica = await gerarArquivo(id, [id])
    if (id === 'r1') await reparar(unica, 'devolver')
    else await agir(admin)({ acao: 'cancelar', remessaId: unica.remessa.id })
    await pago(unica)
    expect(await reparar(unica, 'voltou')).toMatchObject({ recusas: [], alertas: [] })
    expect(await diaria(id)).toMatchObject({ pagamento: 'pendente', remessaId: null })
    await gerarArquivo(`${id}-de-novo`, [id])
  }

  // Paga pelas duas remessas: devolvida a segunda, vale a primeira; devolvida também essa, volta à fila.
  await guardar(['r3', 'ana'])
  const primeira = await gerarArquivo('r3', ['r3'])
  await reparar(primeira, 'devolver')
  const segunda = await gerarArquivo('r3-de-novo', ['r3'])
  await pago(primeira)
  await pago(segunda)
  const { alertas } = await reparar(segunda, 'voltou')
  expect(alertas).toEqual([expect.stringContaining(`continua paga pela remessa NSA ${primeira.remessa.nsa}`)])
  expect(await diaria('r3')).toMatchObject({ pagamento: 'pago', remessaId: primeira.remessa.id })
  await reparar(primeira, 'voltou')
  expect(await estadoDe('r3')).toEqual(['pendente'])

  // Devolvido o Pix a mais enquanto ela espera o outro, que o banco recusa: ninguém lhe pagou.
  await guardar(['r4', 'ana'])
  const aMais = await gerarArquivo('r4', ['r4'])
  await reparar(aMais, 'devolver')
  const aEspera = await gerarArquivo('r4-de-novo', ['r4'])
  await pago(aMais)
  await reparar(aMais, 'voltou')
  await importar(retornoDoBanco(aEspera.conteudo, ['AG']))
  expect(await estadoDe('r4')).toEqual(['pendente'])

  // Paga outra vez, quem diz que o primeiro dinheiro afinal não voltou diz que ela recebeu duas.
  const terceira = await gerarArquivo('r4-terceira', ['r4'])
  await pago(terceira)
  expect((await reparar(aMais, 'marcar_paga')).alertas).toEqual([expect.stringMatching(/^ana: recebeu duas vezes/)])
})

test('dada por paga à mão e devolvida porque o Pix não saíra: se o banco depois o paga, não se paga outra vez', async () => {
  await guardar(['t1', 'ana'])
  const gerada = await gerarArquivo('t1', ['t1'])
  const { conteudo, remessa } = gerada
  await agir(admin)({ acao: 'liquidar', remessaId: remessa.id })
  const deDezembro = '2026-12-02T15:00:00.000Z'
  await banco.mesclar(`${RAIZ}/eventos_presencas/t1`, { pagoEm: deDezembro })
  await reparar(gerada, 'voltou')
  // Quem se enganou ao devolvê-la não muda o dia em que saiu do caixa.
  await reparar(gerada, 'marcar_paga')
  expect(await diaria('t1')).toMatchObject({ pagamento: 'pago', pagoEm: deDezembro })
  await reparar(gerada, 'voltou')

  // O que o banco já tinha dito antes de o dinheiro voltar não a paga outra vez.
  const deAntes = retornoDoBanco(conteudo, ['00']).replace(/^(.{143}).{8}/, '$102122026')
  expect(await importar(deAntes)).toMatchObject({ repetidos: 1 })
  expect(await estadoDe('t1')).toEqual(['pendente'])

  expect((await importar(retornoDoBanco(conteudo, ['BD']))).alertas).toEqual([
    expect.stringMatching(/^ana: o banco ainda vai pagar/),
  ])
  expect((await importar(retornoDoBanco(conteudo, ['00'], '180000'))).alertas).toEqual([
    expect.stringMatching(/^ana: o dinheiro constava como devolvido/),
  ])
  expect(await estadoDe('t1')).toEqual(['pago'])
  await reparar(gerada, 'voltou')
  expect(await estadoDe('t1')).toEqual(['pendente'])
})

test('paga à mão numa remessa quando o banco a pagou por outra: se aquele pagamento se desfizer, continua paga', async () => {
  await guardar(['w1', 'ana'])
  const antes = await gerarArquivo('primeira', ['w1'])
  await reparar(antes, 'devolver')
  const depois = await gerarArquivo('segunda', ['w1'])
  await reparar(depois, 'marcar_paga')
  await importar(retornoDoBanco(antes.conteudo, ['00']))
  // Como a deixa quem desfaz a linha do extrato.
  await banco.mesclar(`${RAIZ}/eventos_presencas/w1`, { pagamento: 'em_remessa' })
  await banco.mesclar(`${RAIZ}/eventos_remessas/${depois.remessa.id}`, { status: 'gerada' })
  await agir(admin)({ acao: 'cancelar', remessaId: depois.remessa.id })
  expect(await diaria('w1')).toMatchObject({ pagamento: 'pago', remessaId: antes.remessa.id })
})

test.each([
  ['m1', 'primeiro o pago'],
  ['m2', 'primeiro o recusado'],
])('%s: os dois Pix de uma diária no mesmo retorno, %s: ela fica paga', async (id, ordem) => {
  await guardar([id, 'ana'])
  const antes = await gerarArquivo(`${id}-1`, [id])
  await reparar(antes, 'devolver')
  const depois = await gerarArquivo(`${id}-2`, [id])
  const retornos = [retornoDoBanco(antes.conteudo, ['00']), retornoDoBanco(depois.conteudo, ['AG'])]
  await importar((ordem === 'primeiro o pago' ? retornos : retornos.reverse()).join(''))
  expect(await diaria(id)).toMatchObject({ pagamento: 'pago', remessaId: antes.remessa.id })
})

test.each([
  [
    'do mesmo dia do Pix, é a mesma saída',
    0,
    /^ana: .*já estava paga por uma linha do extrato.*Deve ser a mesma saída/,
  ],
  ['de outro dia, são duas', -1, /^ana: .*risco de pagamento em dobro/],
])(
  'devolvida à fila e paga pela linha do extrato, o banco diz depois que pagou o Pix dela: %s',
  async (_, dias, aviso) => {
    const id = `linha${dias}`
    await guardar([id, 'ana'])
    const gerada = await gerarArquivo(id, [id])
    await reparar(gerada, 'devolver')
    await porFora({ presencaIds: [id], dia: hoje(), motivo: 'linha do banco' })
    const noExtrato = { [id]: { fitid: 'f', em: somarDias(hoje(), dias), memo: '' } }
    await banco.mesclar(`${RAIZ}/eventos_remessas/${(await diaria(id))!.remessaId}`, { noExtrato })
    expect((await importar(retornoDoBanco(gerada.conteudo, ['00']))).alertas).toEqual([expect.stringMatching(aviso)])
    expect(await estadoDe(id)).toEqual(['pago'])
  },
)

test.each([
  ['um Pix de duas diárias, e a linha só pagava uma', ['p1', 'p2'], {}, []],
  ['alguém tinha lançado o pagamento, e a linha só o confirmou', ['p3'], { baixaEm: hoje() }, []],
  ['a linha já explicava outro Pix', ['p4'], {}, ['p4']],
])('são duas saídas: %s', async (_, ids, carimbo, deNovo) => {
  await guardar(...ids.map((id): [string, string] => [id, 'ana']))
  const [id] = ids as [string]
  const geradas = [await gerarArquivo(`${id}-a`, ids)]
  await reparar(geradas[0]!, 'devolver')
  if (deNovo.length) {
    geradas.push(await gerarArquivo(`${id}-b`, ids))
    await reparar(geradas[1]!, 'devolver')
  }
  await porFora({ presencaIds: [id], dia: hoje(), motivo: 'linha do banco' })
  const noExtrato = { [id]: { fitid: 'f', em: hoje(), memo: '', ...carimbo } }
  await banco.mesclar(`${RAIZ}/eventos_remessas/${(await diaria(id))!.remessaId}`, { noExtrato })
  for (const { conteudo } of geradas.slice(0, -1)) await importar(retornoDoBanco(conteudo, ['00']))
  const { alertas } = await importar(retornoDoBanco(geradas.at(-1)!.conteudo, ['00']))
  expect(alertas).toContainEqual(expect.stringMatching(/^ana: .*risco de pagamento em dobro/))
})

test('quem só cuida de uma empresa não paga as diárias pela conta de outra', async () => {
  await guardar(['g1', 'ana'])
  await banco.gravar(`${RAIZ}/empresas/nossa`, { nome: 'Nossa', cnpj: NOSSA.cnpj })
  await banco.gravar(`${RAIZ}/empresas/outra`, { nome: 'Outra', cnpj: OUTRA.cnpj })
  const perfil = `${RAIZ}/usuarios/${servidor.uids.Financeiro}`
  await banco.mesclar(perfil, { permissoes: { empresasPermitidas: ['nossa'] } })
  await expect(gerarArquivo('alheia', ['g1'], OUTRA)).rejects.toThrow('não alcança esta empresa')
  expect(await estadoDe('g1')).toEqual(['pendente'])
  const { remessa, conteudo } = await gerarArquivo('propria', ['g1'])
  await banco.mesclar(perfil, { permissoes: { empresasPermitidas: ['outra'] } })
  const segundaVia = noServidor<typeof import('../pagar/servidor/segundaViaDaRemessaDoEvento.funcao')>(
    'segundaViaDaRemessaDoEvento',
    { nuvem: financeiro.nuvem },
  )
  await expect(segundaVia({ remessaId: remessa.id })).rejects.toThrow('não alcança esta empresa')
  await banco.mesclar(perfil, { permissoes: { empresasPermitidas: [] } })

  // Nem pelo retorno do banco, nem quando apaga muitas de uma vez.
  const doAdmin = `${RAIZ}/usuarios/${servidor.uids.Admin}`
  await banco.mesclar(doAdmin, { permissoes: { empresasPermitidas: ['outra'] } })
  expect((await importar(retornoDoBanco(conteudo, ['00']))).semDono).toHaveLength(1)
  expect(await estadoDe('g1')).toEqual(['em_remessa'])
  const caminho = `${RAIZ}/eventos_remessas/${remessa.id}`
  await banco.atualizar(caminho, { status: 'cancelada' })
  await expect(agir(admin)({ acao: 'apagarCanceladas' })).rejects.toThrow('Nenhuma remessa cancelada')
  await banco.mesclar(doAdmin, { permissoes: { empresasPermitidas: [] } })
  await agir(admin)({ acao: 'apagarCanceladas' })
  expect(await banco.ler(caminho)).toBeNull()
})

test('a chave que mudou há pouco só vai no arquivo de quem a conferiu, e de novo se mudou outra vez', async () => {
  const ha = (dias: number) => new Date(Date.now() - dias * 86_400_000).toISOString()
  const [antiga, peloLink, naFicha] = [ha(20), ha(2), ha(0.1)]
  await guardar(['k1', 'eva'])
  const eva = `${RAIZ}/prestadores/eva`
  await banco.gravar(eva, { nome: 'Eva', pixChave: 'eva@x.example', pixAlteradoPeloLink: { em: peloLink } })
  const pagar = (...trocas: string[]) =>
    gerarArquivo(
      novoId(),
      ['k1'],
      NOSSA,
      15_000,
      [],
      trocas.map(em => `eva ${em}`),
    )
  await expect(pagar()).rejects.toThrow('A chave Pix de eva mudou há pouco')
  await banco.mesclar(eva, { pixTrocadoNaFicha: { em: naFicha, por: 'Marta' } })
  await expect(pagar(peloLink)).rejects.toThrow('A chave Pix de eva mudou há pouco')
  await pagar(peloLink, naFicha)
  await guardar(['k1', 'eva'])
  await banco.mesclar(eva, { pixAlteradoPeloLink: { em: antiga }, pixTrocadoNaFicha: { em: antiga } })
  await pagar()
})

test('liquidar não dá por pago quem o banco recusou; cancelar e apagar devolvem só o que ainda espera', async () => {
  await guardar(['q1', 'ana'], ['q2', 'rui'])
  const { conteudo, remessa } = await gerarArquivo('liquidar', ['q1', 'q2'])
  await importar(retornoDoBanco(conteudo, ['BD', 'AG']))
  await agir(admin)({ acao: 'liquidar', remessaId: remessa.id })
  expect(await estadoDe('q1', 'q2')).toEqual(['pago', 'pendente'])

  await guardar(['s1', 'ana'], ['s2', 'rui'])
  const comFalta = await gerarArquivo('falta', ['s1', 's2'])
  await banco.apagar(`${RAIZ}/eventos_presencas/s2`)
  const { frase } = await agir(admin)({ acao: 'liquidar', remessaId: comFalta.remessa.id })
  expect(frase).toMatch(/^Remessa liquidada — 1 diária\(s\) baixadas, 1 não existem mais\./)

  await guardar(['c1', 'bia'])
  const outra = await gerarArquivo('cancelar', ['c1'])
  expect((await agir(admin)({ acao: 'cancelar', remessaId: outra.remessa.id })).frase).toContain('1 diária(s)')
  await expect(agir(admin)({ acao: 'cancelar', remessaId: outra.remessa.id })).rejects.toThrow('já está cancelada')
  expect(await estadoDe('c1')).toEqual(['pendente'])
  await agir(admin)({ acao: 'apagarCanceladas' })
  expect(await banco.ler(`${RAIZ}/eventos_remessas/${outra.remessa.id}`)).toBeNull()

  // É nela que a linha do extrato acha o Pix de q1, e ela diz quanto dele foi INSS.
  await expect(agir(admin)({ acao: 'apagar', remessaId: remessa.id })).rejects.toThrow('já pagou 1 diária(s)')
})

test('o Pix que uma linha do extrato quitou não volta à fila, nem a remessa dele se cancela', async () => {
  await guardar(['h1', 'ana'], ['h2', 'rui'])
  const gerada = await gerarArquivo('no-extrato', ['h1', 'h2'])
  const { remessa } = gerada
  const etiqueta = Object.entries(remessa.vinculos).find(([, id]) => id === 'h1')![0]
  const noExtrato = { [etiqueta]: { fitid: 'f', em: '2026-12-29', memo: '' } }
  await banco.mesclar(`${RAIZ}/eventos_remessas/${remessa.id}`, { noExtrato })
  const frase = 'Desfaça antes a conciliação com o extrato de 29/12/2026.'
  expect((await reparar(gerada, 'devolver')).recusas).toEqual([`ana: ${frase}`])
  for (const acao of ['cancelar', 'apagar'] as const)
    await expect(agir(admin)({ acao, remessaId: remessa.id })).rejects.toThrow(frase)
  expect(await estadoDe('h1', 'h2')).toEqual(['em_remessa', 'pendente'])
})

test('o banco paga a remessa cancelada, ou recusa a que se deu por paga: ninguém recebe duas vezes, nem fica sem receber calado', async () => {
  await guardar(['e1', 'ana'], ['e2', 'rui'], ['e3', 'bia'])
  const { conteudo, remessa } = await gerarArquivo('cancelada', ['e1', 'e2', 'e3'])
  await agir(admin)({ acao: 'cancelar', remessaId: remessa.id })
  // Cancelar aqui não tira o arquivo do banco: quem paga de novo diz que ele não o pagou.
  await expect(gerarArquivo('sem-conferir', ['e2'])).rejects.toThrow(`NSA ${remessa.nsa}: rui`)
  const deNovo = await gerarArquivo('cancelada-de-novo', ['e2'], NOSSA, 15_000, [remessa.id])
  const { alertas, remessas } = await importar(retornoDoBanco(conteudo, ['00', '00', 'BD']))
  expect(remessas[0]!.frase).toContain('2 pago(s) depois de devolvido(s)')
  expect(alertas).toEqual([
    expect.stringMatching(/^rui: .*risco de pagamento em dobro, de R\$\s150,00/),
    expect.stringMatching(/^bia: o banco ainda vai pagar/),
  ])
  expect(await estadoDe('e1', 'e2', 'e3')).toEqual(['pago', 'em_remessa', 'pendente'])
  const duasVezes = expect.stringMatching(
    /^rui: recebeu duas vezes a diária de 14\/03\/2026.*R\$\s150,00 a mais.*"Criar uma despesa"/,
  )
  expect((await reparar(deNovo, 'marcar_paga')).alertas).toEqual([duasVezes])
  expect((await importar(retornoDoBanco(deNovo.conteudo, ['00']))).alertas).toEqual([duasVezes])

  await guardar(['e4', 'ana'])
  const daExcluida = await gerarArquivo('da-excluida', ['e4'])
  await agir(admin)({ acao: 'cancelar', remessaId: daExcluida.remessa.id })
  await banco.apagar(`${RAIZ}/eventos_presencas/e4`)
  expect((await importar(retornoDoBanco(daExcluida.conteudo, ['00']))).alertas).toEqual([
    expect.stringMatching(/o banco pagou R\$\s150,00 .*excluída com o evento.*"Criar uma despesa"/),
  ])

  await guardar(['f1', 'ana'])
  const liquidada = await gerarArquivo('liquidada', ['f1'])
  await agir(admin)({ acao: 'liquidar', remessaId: liquidada.remessa.id })
  expect((await importar(retornoDoBanco(liquidada.conteudo, ['AG']))).alertas).toEqual([
    expect.stringMatching(/^ana: foi dado como pago à mão/),
  ])
  expect((await importar(retornoDoBanco(liquidada.conteudo, ['00'], '180000'))).alertas).toEqual([])
  expect(await diaria('f1')).toMatchObject({ pagamento: 'pago', pagamentoConfirmadoPeloBanco: true })
})

test('a remessa cancelada antes de as diárias o guardarem também se pergunta, ainda que se apague', async () => {
  await guardar(['g1', 'ana'], ['g2', 'rui'], ['g3', 'bia'])
  const { conteudo, remessa } = await gerarArquivo('antiga', ['g1', 'g2', 'g3'])
  await importar(retornoDoBanco(conteudo, ['BD', 'AG', 'BD']))
  await agir(admin)({ acao: 'cancelar', remessaId: remessa.id })
  // Como ficavam: sem o arquivo de onde saíram. A de Bia já foi noutro, e ele recusou-a.
  await guardar(['g1', 'ana'], ['g2', 'rui'])
  const { diariasMarcadas: _, ...antiga } = (await banco.ler<RemessaDeEvento>(
    `${RAIZ}/eventos_remessas/${remessa.id}`,
  ))!
  await banco.gravar(`${RAIZ}/eventos_remessas/${remessa.id}`, antiga)
  const daBia = await gerarArquivo('a-da-bia', ['g3'], NOSSA, 15_000, [remessa.id])
  await importar(retornoDoBanco(daBia.conteudo, ['AG']))

  await servidor.rotinas.rodar('diariasDasCanceladas')
  await agir(admin)({ acao: 'apagar', remessaId: remessa.id })
  await expect(gerarArquivo('de-novo', ['g1', 'g2', 'g3'])).rejects.toThrow(`(Remessa NSA ${remessa.nsa}: ana)`)
})

test('a diária que saiu do arquivo e se corrigiu foi paga como ia nele: os livros dizem o que saiu do banco', async () => {
  await guardar(['v1', 'ana'])
  const { conteudo, remessa } = await gerarArquivo('valor', ['v1'])
  await agir(admin)({ acao: 'cancelar', remessaId: remessa.id })
  await corrigir({ acao: 'corrigir', presencaId: 'v1', diariaCentavos: 17_000, motivo: 'fez mais uma hora' })
  const { alertas } = await importar(retornoDoBanco(conteudo, ['00']))
  expect(alertas).toEqual([expect.stringMatching(/^ana: .*corrigida para R\$\s170,00.*de R\$\s150,00\. Acerte/)])
  const paga = (await diaria('v1'))!
  const guardada = (await banco.ler<RemessaDeEvento>(`${RAIZ}/eventos_remessas/${remessa.id}`))!
  expect(valorPagoDaDiaria(guardada, paga)).toBe(15_000)
  // Só a remessa o sabe: cancelada ou não, fica.
  const { recusas } = await agir(admin)({ acao: 'apagarCanceladas' })
  expect(recusas).toContainEqual(expect.stringContaining(`A remessa NSA ${remessa.nsa} já pagou 1 diária(s)`))
  await expect(agir(admin)({ acao: 'apagar', remessaId: remessa.id })).rejects.toThrow('quanto saiu do banco')

  // Sem o retorno, quem a dá por paga pelo extrato ouve o mesmo.
  await guardar(['v3', 'rui'])
  const devolvida = await gerarArquivo('valor-a-mao', ['v3'])
  await reparar(devolvida, 'devolver')
  await corrigir({ acao: 'corrigir', presencaId: 'v3', diariaCentavos: 17_000, motivo: 'fez mais uma hora' })
  const aMao = await reparar(devolvida, 'marcar_paga')
  expect(aMao.alertas).toEqual([expect.stringMatching(/^rui: .*corrigida para R\$\s170,00.*de R\$\s150,00\. Acerte/)])
  // O retorno, que chega depois, não manda acertá-la outra vez.
  expect(await importar(retornoDoBanco(devolvida.conteudo, ['00']))).toMatchObject({ pagos: [{}], alertas: [] })

  // Também a que pagou uma diária que agora espera o banco noutra.
  await guardar(['v2', 'bia'])
  const cancelada = await gerarArquivo('paga-e-cancelada', ['v2'])
  await agir(admin)({ acao: 'cancelar', remessaId: cancelada.remessa.id })
  await gerarArquivo('paga-de-novo', ['v2'], NOSSA, 15_000, [cancelada.remessa.id])
  await importar(retornoDoBanco(cancelada.conteudo, ['00']))
  await agir(admin)({ acao: 'apagarCanceladas' }).catch(() => null)
  expect(await banco.ler(`${RAIZ}/eventos_remessas/${cancelada.remessa.id}`)).not.toBeNull()
})

test('uma diária só se corrige fora do banco, e só a presa se solta', async () => {
  await guardar(['k1', 'ana'], ['k2', 'bia'])
  const { remessa } = await gerarArquivo('corrigir', ['k1'])
  const correcao = { acao: 'corrigir' as const, diariaCentavos: 0, motivo: 'saiu cedo' }
  await expect(corrigir({ ...correcao, presencaId: 'k1' })).rejects.toThrow('está numa remessa')
  expect(await corrigir({ ...correcao, presencaId: 'k2' })).toMatch(/^Diária de bia corrigida/)
  expect(await diaria('k2')).toMatchObject({ diariaCentavos: 0, diariaAnteriorCentavos: 15_000 })
  await corrigir({ acao: 'soltar', presencaIds: ['k1'] })
  expect(await estadoDe('k1')).toEqual(['em_remessa'])
  await banco.apagar(`${RAIZ}/eventos_remessas/${remessa.id}`)
  await corrigir({ acao: 'soltar', presencaIds: ['k1'] })
  expect(await estadoDe('k1')).toEqual(['pendente'])
  await expect(
    noServidor<typeof import('../pagar/servidor/acaoDasDiarias.funcao')>('acaoDasDiarias', { nuvem: operacao.nuvem })({
      ...correcao,
      presencaId: 'k2',
    }),
  ).rejects.toMatchObject({ code: 'permission-denied' })
})

test('com o maior número de diárias, o arquivo e o que o banco diz de cada Pix ainda se guardam', async () => {
  const semGatilhos = banco.semGatilhos()
  const lote = semGatilhos.lote()
  const ids = Array.from({ length: DIARIAS_POR_ARQUIVO }, (_, i) => {
    const pessoa = `${novoId()}${i}`
    const id = idDaPresenca(novoId(), pessoa)
    lote.gravar(`${RAIZ}/prestadores/${pessoa}`, { nome: 'Maria Aparecida', pixChave: `maria.aparecida${i}@x.example` })
    lote.gravar(`${RAIZ}/eventos_presencas/${id}`, { ...presenca(pessoa), prestadorNome: 'Maria Aparecida de Souza' })
    return id
  })
  await semGatilhos.escrever(lote)
  const { conteudo } = await gerarArquivo('grande', ids)
  expect((await importar(retornoDoBanco(conteudo, Array(ids.length).fill('00')))).pagos).toHaveLength(ids.length)
})
