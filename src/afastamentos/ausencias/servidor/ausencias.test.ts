/*
 * Checks the server's rules on absences, INSS follow-up and health records by acting as different
 * roles against a test server. Each test seeds what it needs through the server's own database
 * handle, signs in with a role, acts through the client functions, and then looks at what was
 * stored or refused. The last one runs the morning routine instead of a client call. The server is
 * opened once and shared by the tests.
 */
import { apagarDocumento, atualizarDocumento, gravarDocumento, lerDocumento } from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { apagarEmLote } from '@/data/gravacao/lote'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { lancarEscalaZerada } from '@/escalas/zerar/lancarEscalaZerada'
import { ligarAmbiente } from '@/sessao/ambiente'
import { gravarDias } from '../gravarLancamento'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * Matches on part of the code, so a prefix before permission-denied does not matter.
 */
const RECUSADO = { code: expect.stringContaining('permission-denied') }
ligarAmbiente(AMBIENTE_DE_TESTE)

/**
 * Seeds through the server's database handle, not through the client calls whose permissions are
 * being tested.
 */
const gravar = (caminho: string, dados: object) => banco.semGatilhos().gravar(`${RAIZ}/${caminho}`, dados)

test('o acompanhamento do INSS só entra pelo servidor, conferido, e não vaza para a trilha', async () => {
  await gravar('funcionarios/ana', { nome: 'Ana', status: 'Desligado' })
  await gravar('escalas_zeradas/p', { funcionarioId: 'ana', inicio: '2025-03-16', motivo: 'inss-doenca', trilha: [] })
  // aoAbrir is what the person saw when the window opened; the server needs it to tell a field
  // they changed from one they never saw.
  const guardar = (inss: object, aoAbrir?: object) =>
    lancarEscalaZerada({ acao: 'inss', periodoId: 'p', inss, aoAbrir }, async () => false)

  await entrarNoTeste(servidor, 'RH')
  // A granted benefit is turned down until its kind is given.
  await expect(guardar({ situacao: 'concedido' })).rejects.toThrow('diga a espécie')
  await guardar({ numeroBeneficio: '123.456.789-0' })
  // Even RH, who may save through the server action, cannot write the document directly.
  await expect(
    gravarDocumento(docDoAmbiente('afastamentos_inss', 'p'), { funcionarioId: 'ana' }),
  ).rejects.toMatchObject(RECUSADO)
  // The number went in as 123.456.789-0 and is stored as digits alone.
  expect(await banco.ler(`${RAIZ}/afastamentos_inss/p`)).toMatchObject({
    funcionarioId: 'ana',
    inss: { numeroBeneficio: '1234567890' },
  })
  // Duas pessoas com a janela aberta: a que grava depois não apaga a alta que a outra registrou.
  const aoAbrir = { numeroBeneficio: '1234567890' }
  await guardar({ ...aoAbrir, altaEm: '2025-05-30' }, aoAbrir)
  // This save carries no altaEm, but neither did its aoAbrir, so the discharge date written by the
  // call above must survive next to the new protocolo.
  await guardar({ ...aoAbrir, protocolo: '77' }, aoAbrir)
  expect(await banco.ler(`${RAIZ}/afastamentos_inss/p`)).toMatchObject({
    inss: { ...aoAbrir, altaEm: '2025-05-30', protocolo: '77' },
  })
  // Both places that keep a trail are searched: the general log and the period's own document. The
  // change must be noted, the benefit number must not.
  const trilhas = JSON.stringify([await banco.buscar(`${RAIZ}/logs`), await banco.ler(`${RAIZ}/escalas_zeradas/p`)])
  expect(trilhas).toContain('INSS atualizado')
  expect(trilhas).not.toContain('1234567890')

  // For Financeiro both ways are closed: saving through the action and reading the document.
  await entrarNoTeste(servidor, 'Financeiro')
  await expect(guardar({})).rejects.toMatchObject(RECUSADO)
  await expect(lerDocumento(docDoAmbiente('afastamentos_inss', 'p'))).rejects.toMatchObject(RECUSADO)
})

// Each row is a role, a collection and a document which that role must not be able to write
// directly.
test.each<['RH' | 'Operacional', string, Record<string, unknown>]>([
  ['Operacional', 'ocorrencias_saude', { grupoId: 'x', funcionarioId: 'ana', cid: 'J11' }],
  ['Operacional', 'cadastros_saude', { especie: 'local', nome: 'Clínica' }],
  ['RH', 'rescisoes', { funcionarioId: 'ana' }],
  ['RH', 'decimos_fechados', { ano: 2025, situacao: 'fechada' }],
  [
    'RH',
    'liberacoes_de_trava',
    { trava: 'rescisao.estabilidade-convencional', porUid: servidor.uids.RH, porNome: null },
  ],
])('o servidor recusa que %s grave em %s %j', async (papel, colecao, dados) => {
  await entrarNoTeste(servidor, papel)
  await expect(gravarDocumento(docDoAmbiente(colecao, 'x'), dados)).rejects.toMatchObject(RECUSADO)
})

// One case is a day absent from the calendar, the other a range that ends before it starts.
test.each([{ data: '2025-02-30' }, { data: '2025-02-10', dataFim: '2025-02-09' }])(
  'a ausência em dias que não existem recusa-se com a frase da regra: %j',
  async dias => {
    await entrarNoTeste(servidor, 'RH')
    const falta = { funcionarioId: 'ana', status: 'Falta', ...dias }
    await expect(gravarDocumento(docDoAmbiente('ocorrencias', 'x'), falta)).rejects.toThrow('Confira os dias')
  },
)

test.each(['Operacional', 'Financeiro'] as const)(
  '%s entrega um atestado, e daí em diante ele é do DP',
  async papel => {
    const dia = { funcionarioId: 'ana', data: '2025-04-01', status: 'Atestado', origem: 'dp', motivo: 'atestado' }
    // The role doubles as the document id, so the two runs do not touch each other's certificate.
    const entregue = { ...dia, id: papel, emitidoEm: dia.data, situacao: 'recebido' } as const
    await entrarNoTeste(servidor, papel)
    // These roles may hand a certificate in as 'recebido', but not enter it as already accepted.
    await expect(gravarDias([{ ...entregue, situacao: 'aceito' }])).rejects.toMatchObject(RECUSADO)
    await gravarDias([entregue])
    expect(await banco.ler(`${RAIZ}/ocorrencias/${papel}`)).toMatchObject({ situacao: 'recebido', emitidoEm: dia.data })

    const fato = docDoAmbiente('ocorrencias', papel)
    const detalhe = docDoAmbiente('ocorrencias_detalhe', papel)
    // Read by the client, the same absence shows its day but none of the certificate's details,
    // which the server read above did contain.
    const visto = (await lerDocumento(fato)).data()
    expect(visto).toMatchObject({ data: dia.data })
    expect(JSON.stringify(visto)).not.toMatch(/emitidoEm|situacao|motivo/)
    // Once handed in, neither the absence nor its detail can be changed or deleted by the role
    // that delivered it.
    for (const mexer of [
      () => atualizarDocumento(fato, { status: 'Falta' }),
      () => apagarDocumento(fato),
      () => atualizarDocumento(detalhe, { motivo: 'folga' }),
      () => apagarDocumento(detalhe),
    ])
      await expect(mexer()).rejects.toMatchObject(RECUSADO)
  },
)

test('a operação desfaz a falta da agenda, com o motivo que não lê', async () => {
  await entrarNoTeste(servidor, 'Operacional')
  const falta = { id: 'f', funcionarioId: 'ana', data: '2025-04-02', status: 'Falta', motivo: 'falta' }
  await gravarDias([{ ...falta, origem: 'agenda', aprovacao: 'pendente' }])
  // Only the absence is named here, yet its detail, which this role cannot read, must go with it.
  await apagarEmLote('ocorrencias', ['f'])
  expect(await banco.ler(`${RAIZ}/ocorrencias_detalhe/f`)).toBeNull()
})

test('o cadastro de saúde não se apaga, e a marca da rotina é só dela', async () => {
  await gravar('cadastros_saude/c', { especie: 'local', nome: 'Clínica' })
  await gravar('funcionarios/eva', { nome: 'Eva', status: 'Ativo' })
  await entrarNoTeste(servidor, 'Admin')
  await expect(apagarDocumento(docDoAmbiente('cadastros_saude', 'c'))).rejects.toMatchObject(RECUSADO)
  // situacaoAutomatica is refused even to Admin, because the morning routine relies on it to know
  // which statuses it set itself.
  await expect(
    atualizarDocumento(docDoAmbiente('funcionarios', 'eva'), { situacaoAutomatica: 'Férias' }),
  ).rejects.toMatchObject(RECUSADO)
})

test('de manhã a ficha segue as férias e os afastamentos, e só se desfaz o que a rotina pôs', async () => {
  const ontem = somarDias(hoje(), -1)
  // Each entry pairs the record before the run with the status expected after it. In 'manual' the
  // status differs from the routine's mark, so it counts as set by hand and stays.
  const fichas = {
    saiu: [{ status: 'Ativo' }, 'Férias'],
    voltou: [{ status: 'Férias', situacaoAutomatica: 'Férias' }, 'Ativo'],
    adoeceu: [{ status: 'Férias', situacaoAutomatica: 'Férias' }, 'Afastado'],
    manual: [{ status: 'Afastado', situacaoAutomatica: 'Férias' }, 'Afastado'],
    desligado: [{ status: 'Desligado' }, 'Desligado'],
    cancelou: [{ status: 'Ativo' }, 'Ativo'],
  } as const
  for (const [id, [ficha]] of Object.entries(fichas)) await gravar(`funcionarios/${id}`, { nome: id, ...ficha })
  // The holidays end today, so the last day must still count. 'desligado' has valid holidays and
  // must keep its status all the same; those of 'cancelou' are cancelled and must have no effect.
  for (const id of ['saiu', 'desligado', 'cancelou'])
    await gravar(`ferias/${id}`, {
      funcionarioId: id,
      inicio: ontem,
      fim: hoje(),
      diasGozados: 2,
      status: id === 'cancelou' ? 'Cancelada' : 'Paga',
    })
  // There is no fim, so the leave is open; the far-off fimBusca keeps it within the routine's
  // search by end date.
  const zerado = { inicio: ontem, fimBusca: '9999-12-31', motivo: 'inss-doenca' }
  await gravar('escalas_zeradas/a', { ...zerado, funcionarioId: 'adoeceu' })
  // Cancelled through canceladoEm, so this person must stay 'Ativo'.
  await gravar('escalas_zeradas/c', { ...zerado, funcionarioId: 'cancelou', canceladoEm: ontem })

  await servidor.rotinas.rodar('situacaoDaManha', AMBIENTE_DE_TESTE)
  for (const [id, [, status]] of Object.entries(fichas))
    expect(await banco.ler(`${RAIZ}/funcionarios/${id}`)).toMatchObject({ id, status })
})
