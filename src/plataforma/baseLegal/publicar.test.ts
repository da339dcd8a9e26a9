/*
 * Publishes legal values through the server functions and checks what reaches payslips, copied
 * values and access rules. The tests share one database and run in order: the INSS and IRRF tables
 * published first are what later ones compare with, replace or find already published. A
 * publication goes through `publicar`, which fills gaps from `pedido`; its id is then looked up
 * with `idDa` and handed to `mudar` to advance or undo it. The effect is read back with
 * `contracheque`, `valorACopiar` or `valorDaChave`. The last tests work on table helpers in memory
 * and don't touch the database.
 */
import { colecaoPorCaminho, documentoPorCaminho, gravarDocumento, lerConsulta } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import type { Nuvem } from '@nuvem/cliente/nuvem'
import { abrirPagina, PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import type { ErroDaNuvem } from '@nuvem/comum/erros'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test, vi } from 'vitest'
import { criarConta } from '@/contador/paraTestes'
import { linhasDaBase } from '@/data/base/embutida/catalogo'
import { valorDaChave } from '@/data/base/valorDaChave'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { calcularMes } from '@/folha/calculo/calcularMes'
import { lerMesDaFolha } from '@/folha/calculo/servidor/mesDaFolha'
import type { PedidoDePublicacao } from './pedidoDePublicacao'
import { comFaixas, defeitoDaTabela, lerTabela, longeDosDeAntes, mesmaForma, textosNasFaixas } from './tabelaDigitada'
import { DEFINICOES, EXECUCOES, FONTES, LEITURAS, PUBLICACOES, type PublicacaoNaBase, VALORES_GLOBAIS } from './tipos'
import { valorACopiar } from './valorACopiar'

// Faking `Date` alone leaves real timers running, which the server and the network calls need. The
// clock still advances, and 15:00 UTC is the same calendar day in Brazil.
vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true, now: new Date('2026-12-28T15:00:00Z') })
afterAll(() => vi.useRealTimers())

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
await banco.gravar('orgs/beta', { nome: 'Beta' })
// The same employee exists in both clients, with R$ 7,000.00 a month, so a difference between
// their payslips comes from the legal values and not from the people.
for (const raiz of [`orgs/${AMBIENTE_DE_TESTE}`, 'orgs/beta'])
  await banco.semGatilhos().gravar(`${raiz}/funcionarios/ana`, {
    nome: 'Ana',
    status: 'Ativo',
    empresaId: 'e1',
    admissao: '2024-01-10',
    salarioCentavos: 7_000_00,
  })

const abertas: PaginaDeTeste[] = []
afterAll(() => Promise.all(abertas.map(pagina => pagina.fechar())))
async function entrar(email: string, marcas: Record<string, string | true>) {
  const { senha } = await criarConta(servidor, email, marcas)
  const pagina = new PaginaDeTeste(servidor.endereco, { privada: true })
  abertas.push(pagina)
  await pagina.nuvem.autenticacao.entrar(email, senha)
  return pagina.nuvem
}
const nuvem = await entrar('equipe@plataforma.example', { equipe: true })
const publicarNaBase = noServidor<typeof import('./servidor/publicarNaBaseGlobal.funcao')>('publicarNaBaseGlobal', {
  nuvem,
})
const mudar = noServidor<typeof import('./servidor/mudarPublicacaoGlobal.funcao')>('mudarPublicacaoGlobal', { nuvem })

/**
 * A request that is complete except for `valor`, so a test states just what it changes. The
 * confirmation in lower case is accepted because case is ignored.
 */
const pedido = (mudancas: Partial<PedidoDePublicacao>): PedidoDePublicacao => ({
  chave: 'folha.inss_empregado.tabela',
  dimensoes: {},
  valor: null,
  vigencia: { inicio: '2027-01-01', fim: null },
  fontes: [],
  base_legal: [{ norma: 'Portaria Interministerial MPS/MF 1/2027', dispositivo: '' }],
  efeitoImediato: false,
  degrau: 'todos',
  ambientesDoDegrau: [],
  confirmacao: 'publicar',
  extracaoId: null,
  indice: null,
  noLugarDe: null,
  ...mudancas,
})
function publicar(mudancas: Partial<PedidoDePublicacao>) {
  // O relógio falso anda aos saltos: sem isto, duas publicações seguidas podem ter a mesma hora.
  vi.setSystemTime(Date.now() + 1000)
  return publicarNaBase({ pedido: pedido(mudancas) })
}

/**
 * Rates have four decimal places: 75_000 is 7.5%. `deduzir_centavos` is left out when not given,
 * rather than set to undefined, so INSS bands don't carry a field of the IRRF table.
 */
const faixa = (ate_centavos: number | null, aliquota: number, deduzir_centavos?: number) => ({
  ate_centavos,
  aliquota,
  ...(deduzir_centavos !== undefined && { deduzir_centavos }),
})
const INSS_2027 = {
  teto_centavos: 900_000,
  faixas: [faixa(170_000, 75_000), faixa(300_000, 90_000), faixa(450_000, 120_000), faixa(900_000, 140_000)],
}
/**
 * The amounts to deduct keep the tax continuous at the limits. At 300_000 centavos, 7.5% is
 * 22_500, the deduction of the second band; at 350_000 the step to 15% adds another 26_250, giving
 * 48_750. Changing a rate or a limit means working these out again.
 */
const IRRF_2027 = {
  dependente_centavos: 18_959,
  simplificado_centavos: 80_000,
  faixas: [
    faixa(300_000, 0, 0),
    faixa(350_000, 75_000, 22_500),
    faixa(400_000, 150_000, 48_750),
    faixa(500_000, 225_000, 78_750),
    faixa(null, 275_000, 103_750),
  ],
}

async function contracheque(competencia: string, ambiente = AMBIENTE_DE_TESTE) {
  // `hoje` is fixed here, so moving the fake clock doesn't change the day passed to the payroll.
  const contexto = await lerMesDaFolha(banco, ambiente, { competencia, empresaId: null, hoje: '2026-12-28' })
  const { inss, irrf } = (await calcularMes(contexto)).pessoas[0]!.r
  return [inss, irrf]
}
const idDa = async (chave: string) => {
  const publicacoes = await banco.buscar<PublicacaoNaBase>('fiscal_global_publicacoes')
  // Newest first by `em`, which is why `publicar` must give publications different times.
  return publicacoes.filter(uma => uma.chave === chave).sort((a, b) => b.em.localeCompare(a.em))[0]!.id
}

test('as tabelas de 2027 publicadas em dezembro entram no contracheque de janeiro, e não no de dezembro', async () => {
  const meses = () => Promise.all(['2026-11', '2026-12', '2027-01'].map(mes => contracheque(mes)))
  const [novembro, dezembro] = await meses()
  // Before anything is published, January comes out equal to December; the INSS publication below
  // is what breaks that.
  expect(await meses()).toEqual([novembro, dezembro, dezembro])
  await publicar({ valor: INSS_2027 })
  // 127,50 + 117 + 180 + 350.
  expect((await meses()).map(([inss]) => inss)).toEqual([novembro![0], dezembro![0], 77_450])
  // Quem a corrige ainda em dezembro parte dela, e não da que vale hoje.
  const base = await baseDoAmbiente(banco, '')
  // With a start date the copy comes from what will be in force then; with none, from what is in
  // force today.
  const copiada = (inicio: string) => valorACopiar(base, 'folha.inss_empregado.tabela', {}, inicio, '2026-12-28')?.valor
  expect([copiada('2027-01-01'), copiada('')]).toEqual([INSS_2027, expect.objectContaining({ teto_centavos: 847_555 })])
  await publicar({ chave: 'folha.irrf.tabela_mensal', valor: IRRF_2027 })
  // 27,5% de 6.200 menos 1.037,50, menos os 46,61 da redução da lei. O salário de dezembro é pago em janeiro.
  expect((await meses()).map(([, irrf]) => irrf)).toEqual([novembro![1], 62_089, 62_089])
})

test('em teste num cliente, só a folha dele muda; para todos, as duas; desfeita, as duas voltam', async () => {
  const folhas = () => Promise.all([contracheque('2027-03'), contracheque('2027-03', 'beta')])
  const [antes] = await folhas()
  // The larger simplified deduction lowers the tax base by 20_000 centavos, so at 27.5% the tax
  // drops by 5_500.
  const menor = { ...IRRF_2027, simplificado_centavos: 100_000 }
  const chave = 'folha.irrf.tabela_mensal'
  await publicar({ chave, valor: menor, degrau: 'ficticio', ambientesDoDegrau: ['beta'] })
  const [, deBeta] = await folhas()
  expect(deBeta![1]).toBe(antes![1]! - 20_000 * 0.275)
  expect(await folhas()).toEqual([antes, deBeta])

  const publicacaoId = await idDa(chave)
  const avancar = (degrau: 'piloto' | 'todos', ambientesDoDegrau: string[] = []) =>
    mudar({ acao: 'avancar', publicacaoId, degrau, ambientesDoDegrau, confirmacao: 'PASSAR' })
  await expect(avancar('todos')).rejects.toThrow('já está em “Só o ambiente de teste”')
  await expect(avancar('piloto', ['gama'])).rejects.toThrow('"gama" não existe')
  await avancar('piloto', ['beta'])
  await avancar('todos')
  expect(await folhas()).toEqual([deBeta, deBeta])
  await mudar({ acao: 'desfazer', publicacaoId, motivo: 'Era de outro ano.', confirmacao: 'desfazer' })
  expect(await folhas()).toEqual([antes, antes])
  await expect(mudar({ acao: 'desfazer', publicacaoId, motivo: 'De novo.', confirmacao: 'desfazer' })).rejects.toThrow(
    'já foi desfeita',
  )
})

test('de duas com o mesmo início vale a última, também onde outra estava em teste; desfeita, volta a de antes', async () => {
  const inicio = '2027-05-01'
  const folhas = async () =>
    (await Promise.all([contracheque('2027-05'), contracheque('2027-05', 'beta')])).map(([inss]) => inss)
  // Replaces just the first band's rate; `with` returns a new array, so `INSS_2027` stays intact
  // for other tests.
  const com = (aliquota: number) => ({ ...INSS_2027, faixas: INSS_2027.faixas.with(0, faixa(170_000, aliquota)) })
  const comecar = (aliquota: number, mudancas: Partial<PedidoDePublicacao> = {}) =>
    publicar({ valor: com(aliquota), vigencia: { inicio, fim: null }, ...mudancas })
  await comecar(10_000)
  // Cada ponto da primeira faixa são 17 reais.
  expect(await folhas()).toEqual([66_400, 66_400])
  // Quem preenchia enquanto o colega publicava não sabe do valor dele.
  await expect(comecar(20_000)).rejects.toThrow('Outra pessoa publicou')
  // Naming the line it replaces shows the publisher saw it, which is what the refused call lacked.
  await comecar(20_000, { noLugarDe: await idDa('folha.inss_empregado.tabela') })
  const segunda = await idDa('folha.inss_empregado.tabela')
  await comecar(30_000, { degrau: 'piloto', ambientesDoDegrau: ['beta'] })
  // The client in the pilot gets 3% on the first band (51 + 117 + 180 + 350 reais), while the
  // other stays at 2%.
  expect(await folhas()).toEqual([68_100, 69_800])
  // `segunda` is still the value for everyone, since the pilot in between didn't replace it there.
  // The new one, being later, also wins in `beta`.
  await comecar(10_000, { noLugarDe: segunda })
  expect(await folhas()).toEqual([66_400, 66_400])
  const publicacaoId = await idDa('folha.inss_empregado.tabela')
  await mudar({ acao: 'desfazer', publicacaoId, motivo: 'Era de outro ano.', confirmacao: 'desfazer' })
  expect(await folhas()).toEqual([68_100, 69_800])
})

test('o que estava em teste não passa a todos por cima do que se publicou depois dele', async () => {
  const chave = 'federal.csll.aliquota_pct'
  const vigencia = { inicio: '2028-01-01', fim: null }
  const valor = async () =>
    valorACopiar(await baseDoAmbiente(banco, ''), chave, {}, vigencia.inicio, '2026-12-28')?.valor
  await publicar({ chave, vigencia, valor: 910_000, degrau: 'piloto', ambientesDoDegrau: ['beta'] })
  const emTeste = await idDa(chave)
  const passar = () =>
    mudar({ acao: 'avancar', publicacaoId: emTeste, degrau: 'todos', ambientesDoDegrau: [], confirmacao: 'PASSAR' })
  await publicar({ chave, vigencia, valor: 90_000 })
  // A rehearsal older than the value for everyone with the same start can't be promoted over it;
  // undoing that value, below, makes the promotion possible again.
  await expect(passar()).rejects.toThrow('publicou-se para todos outro valor')
  expect(await valor()).toBe(90_000)
  // Desfeita a que o corrigiu, volta a ser ele que se experimenta.
  await mudar({
    acao: 'desfazer',
    publicacaoId: await idDa(chave),
    motivo: 'Era de outro ano.',
    confirmacao: 'desfazer',
  })
  await passar()
  expect(await valor()).toBe(910_000)
  await mudar({ acao: 'desfazer', publicacaoId: emTeste, motivo: 'Era um ensaio.', confirmacao: 'desfazer' })
})

test('o que se publica com antecedência não muda as contas de hoje', async () => {
  const chave = 'federal.csll.aliquota_pct'
  const deHoje = async () => valorDaChave(chave, await baseDoAmbiente(banco, 'beta'))
  const antes = await deHoje()
  await publicar({ chave, valor: 120_000 })
  expect(await deHoje()).toBe(antes)
  vi.setSystemTime(new Date('2027-01-01T15:00:00Z'))
  expect(await deHoje()).toBe(120_000)
  // Back to December, or the default start in `pedido` would no longer lie ahead for the tests
  // below.
  vi.setSystemTime(new Date('2026-12-28T15:00:00Z'))
})

test('um valor com fim diz se depois dele não fica nenhum', async () => {
  const vigencia = { inicio: '2027-01-01', fim: '2027-06-30' }
  const aliquota = { chave: 'federal.irpj.aliquota_pct', valor: 160_000 }
  const familia = { chave: 'folha.salario_familia', valor: { teto_centavos: 200_000, cota_centavos: 7_000 } }
  const avisos = async (um: object) => (await publicar({ ...um, vigencia })).avisos
  expect([await avisos(aliquota), await avisos(familia)]).toEqual([
    [],
    [expect.stringContaining('Depois de 30/06/2027 esta informação fica sem valor')],
  ])
})

// Rows start from a request for `INSS_2027` and change it; the first item is part of the expected
// refusal. In the band rows, a second limit of 30_000 lies below the first's 170_000, 750_000 is a
// 75% rate above the next band's 9%, and 1_400_000 is 140%. The last row changes nothing: it is
// refused because the first test already published the same table.
test.each<[string, Partial<PedidoDePublicacao>]>([
  ['Digite PUBLICAR', { confirmacao: 'ok' }],
  ['Escolha a informação', { chave: 'constructor' }],
  ['os mesmos campos', { valor: { faixas: INSS_2027.faixas } }],
  ['2ª faixa termina antes', { valor: { ...INSS_2027, faixas: INSS_2027.faixas.with(1, faixa(30_000, 90_000)) } }],
  ['A alíquota da 2ª faixa', { valor: { ...INSS_2027, faixas: INSS_2027.faixas.with(0, faixa(170_000, 750_000)) } }],
  ['passa de 100%', { valor: { ...INSS_2027, faixas: INSS_2027.faixas.with(3, faixa(900_000, 1_400_000)) } }],
  ['não depende de UF', { dimensoes: { uf: 'RJ' } }],
  ['O teto (R$', { valor: { ...INSS_2027, teto_centavos: 1 } }],
  ['começa no passado', { vigencia: { inicio: '2026-12-01', fim: null } }],
  ['fim é antes', { vigencia: { inicio: '2027-02-01', fim: '2027-01-01' } }],
  ['Diga a norma', { base_legal: [{ norma: ' ', dispositivo: '' }] }],
  ['https://', { fontes: [{ url: 'javascript:alert(1)', consultadoEm: '2026-12-28' }] }],
  ['Escolha os clientes', { degrau: 'piloto' }],
  [
    'só o substitui um valor sem fim',
    { degrau: 'piloto', ambientesDoDegrau: ['beta'], vigencia: { inicio: '2027-01-01', fim: '2027-06-30' } },
  ],
  ['o município', { chave: 'iss.aliquota', valor: 50_000 }],
  [
    'Informe o subitem',
    { chave: 'iss.aliquota', valor: 50_000, dimensoes: { municipio_ibge: '3304557', subitem_lc116: '1102' } },
  ],
  ['já está publicado', {}],
])('não se publica: %s', (frase, mudancas) =>
  expect(publicar({ valor: INSS_2027, ...mudancas })).rejects.toThrow(frase),
)

test('só a equipe que cuida da plataforma lê e muda a Base; quem atende um cliente, os papéis dele e quem não entrou, não', async () => {
  const fora = new PaginaDeTeste(servidor.endereco, { privada: true })
  abertas.push(fora)
  const soAtende = await entrar('beta@plataforma.example', { equipe: 'beta' })
  soAtende.escolherAmbiente('beta')
  const quem: Record<string, Nuvem> = {
    'atende só um': soAtende,
    contador: await entrar('rita@escritorio.example', { tipo: 'contador' }),
    ninguém: fora.nuvem,
  }
  for (const papel of ['Admin', 'RH', 'Financeiro', 'Operacional', 'Cliente', 'Colaborador'] as const) {
    const pagina = await abrirPagina(servidor, papel, { privada: true })
    abertas.push(pagina)
    quem[papel] = pagina.nuvem
  }
  const publicacaoId = await idDa('folha.inss_empregado.tabela')
  // The `x` ids match nothing; a caller without rights must be turned away before that is noticed.
  const pedidos: [string, object][] = [
    ['publicarNaBaseGlobal', { pedido: pedido({ valor: INSS_2027 }) }],
    ['mudarPublicacaoGlobal', { acao: 'desfazer', publicacaoId, motivo: 'x', confirmacao: 'DESFAZER' }],
    ['editarMapaDeFontes', { acao: 'retirar', origemId: 'x', motivo: 'x', confirmacao: 'RETIRAR' }],
    ['agenteFiscalAcao', { acao: 'ler' }],
    ['agenteFiscalSituacao', {}],
  ]
  const passaram: string[] = []
  for (const [nome, nuvem] of Object.entries(quem)) {
    const tentar = async (oQue: string, fazer: () => Promise<unknown>) => {
      try {
        await fazer()
        passaram.push(`${nome}: ${oQue}`)
      } catch (erro) {
        const { code } = erro as ErroDaNuvem
        // Only these two codes count as being refused for lack of rights. A not-found or
        // invalid-input error would mean the request got past the permission check, so it is
        // listed as a failure with its code.
        if (code !== 'permission-denied' && code !== 'unauthenticated') passaram.push(`${nome}: ${oQue} (${code})`)
      }
    }
    for (const [funcao, entrada] of pedidos) await tentar(funcao, () => noServidor(funcao, { nuvem })(entrada as never))
    for (const colecao of [PUBLICACOES, LEITURAS, EXECUCOES, FONTES, DEFINICOES])
      await tentar(colecao, () => lerConsulta(colecaoPorCaminho(nuvem.banco, colecao), { de: 'servidor' }))
    for (const [colecao, id] of [
      [VALORES_GLOBAIS, 'x'],
      ['convencoes', 'x'],
      ['fiscal_agente', 'ajustes'],
    ] as const)
      await tentar(`gravar ${colecao}`, () =>
        gravarDocumento(documentoPorCaminho(nuvem.banco, colecao, id), { nome: 'x' }),
      )
  }
  expect(passaram).toEqual([])
})

test('uma tabela pode ganhar ou perder faixas, e a última continua sem limite', () => {
  // Going from five bands to six repeats the one before the last, limit included, and keeps the
  // open-ended one at the end. The repeated 500_000 is then reported until someone types a higher
  // limit.
  const outra = comFaixas(IRRF_2027, 6) as typeof IRRF_2027
  expect(outra.faixas.map(({ ate_centavos }) => ate_centavos)).toEqual([
    300_000,
    350_000,
    400_000,
    500_000,
    500_000,
    null,
  ])
  expect(defeitoDaTabela(outra)).toContain('5ª faixa')
  expect([outra, comFaixas(IRRF_2027, 2), { faixas: [] }].map(nova => mesmaForma(nova, IRRF_2027))).toEqual([
    true,
    true,
    false,
  ])
})

test('o que se digitou na última faixa continua nela quando entra ou sai outra', () => {
  const digitados = { 'faixas.2.aliquota': '16', 'faixas.4.aliquota': '30' }
  const aliquotas = (quantas: number) => {
    // With six bands, the 30% typed at index 4 moves to index 5 and the new band shows the old
    // 22.5%. With three, index 2 is now the last, so it takes the 30% and the 16% typed there goes
    // away.
    const { valor } = lerTabela(comFaixas(IRRF_2027, quantas), textosNasFaixas(digitados, 5, quantas))
    return (valor as typeof IRRF_2027).faixas.map(({ aliquota }) => aliquota / 10_000)
  }
  expect([aliquotas(6), aliquotas(3)]).toEqual([
    [0, 7.5, 16, 22.5, 22.5, 30],
    [0, 7.5, 30],
  ])
})

test('um zero a mais no salário mínimo, ou num limite, pede para conferir', () => {
  // 1_700_000 centavos is R$ 17,000.00, against R$ 1,621.00 before. `\s` also matches the
  // non-breaking space that currency formatting puts after `R$`.
  expect(longeDosDeAntes(1_700_000, 162_100, 'centavos')).toEqual([
    expect.stringMatching(/^Era R\$\s1\.621,00 e passa a R\$\s17\.000,00/),
  ])
  const [, ...outras] = IRRF_2027.faixas
  const nova = { ...IRRF_2027, faixas: [faixa(3_000_000, 0, 0), ...outras] }
  expect(longeDosDeAntes(nova, IRRF_2027, 'tabela')).toEqual([expect.stringContaining('1ª faixa, até (R$)')])
})

test('toda tabela da Base se copia pelos campos da tela sem mudar nada', () => {
  // With nothing typed, reading a table back must return the same value and no errors. The key is
  // part of the comparison so that a failure says which table it was.
  for (const { valor, unidade, chave } of linhasDaBase)
    if (unidade === 'tabela' && valor !== null)
      expect([chave, lerTabela(valor, {})]).toEqual([chave, { valor, erros: {} }])
})
