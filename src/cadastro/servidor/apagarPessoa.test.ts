/*
 * Runs the deletion and merging of personnel records against a real test server, with its
 * database, file store and triggers. Each test writes records under one organisation, calls
 * fichaDeColaborador as RH or as the administrator, then checks both the answer and what is left
 * in storage. Server and database are shared by the whole file, so the tests keep apart through
 * their own ids. Where triggers do part of the work, gatilhos.esperar has to come before the
 * checks.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { Banco } from '@nuvem/servidor/banco'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test, vi } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { CARGOS_COM_CBO, fichaPronta } from '@/esocial/admissao/paraTestes'
import { empresaPronta } from '@/esocial/empregador/paraTestes'

const ORG = AMBIENTE_DE_TESTE
const RAIZ = `orgs/${ORG}`
const servidor = await abrirServidorDosTestes()
const { banco, arquivos, gatilhos } = servidor
const [rh, admin] = await Promise.all([abrirPagina(servidor, 'RH'), abrirPagina(servidor)])

const chamar = (pagina: PaginaDeTeste) =>
  noServidor<typeof import('./fichaDeColaborador.funcao')>('fichaDeColaborador', { nuvem: pagina.nuvem })
const apagarTudo = (fichaId: string) =>
  chamar(admin)({ orgId: ORG, acao: 'apagarTudo', fichaId, motivo: 'pediu por escrito' })
const ler = (caminho: string) => banco.ler<Record<string, unknown>>(`${RAIZ}/${caminho}`)
/**
 * Lets the triggers run, unlike gravarSo; the tests that depend on their effects must write
 * through this one.
 */
const gravar = (caminho: string, dados: object) => banco.gravar<string>(`${RAIZ}/${caminho}`, dados)
/** De um registro só com o campo que se prova, nenhuma sala tira contas. */
const gravarSo = (caminho: string, dados: object) => banco.semGatilhos().gravar<string>(`${RAIZ}/${caminho}`, dados)

/** Guarda a foto, e diz como responde o endereço dela a quem não entrou. */
async function fotografar(id: string, pasta = `funcionarios/${id}`) {
  // One byte is enough, as the tests look only at the status of the address: 200 while the file
  // exists, 404 once it is gone.
  const foto = await arquivos.guardar({ caminho: `${RAIZ}/${pasta}/retrato.png`, bytes: new Uint8Array([1]) })
  const fotoUrl = arquivos.endereco(foto)
  return { fotoUrl, responde: async () => (await fetch(servidor.endereco + fotoUrl)).status }
}

// Seven payments are still due and six already sent, dated 10 to 22 November. All 13 must be
// counted in the refusal, and the last check proves that it altered none of them. Ids d10 to d22
// have equal length, so they sort as text in the same order as the dates.
test('quem tem diárias a receber não se apaga, e elas continuam todas por pagar', async () => {
  await gravar('funcionarios/diarista', { nome: 'Ana', vinculo: 'Freelancer', status: 'Ativo' })
  const diarias = Array.from({ length: 13 }, (_, i) => ({
    ...{ funcionarioId: 'diarista', data: `2026-11-${10 + i}`, valorCentavos: 130_00 },
    status: i < 7 ? 'a_pagar' : 'enviado',
  }))
  for (const [i, diaria] of diarias.entries()) await gravar(`extras/d${10 + i}`, diaria)
  expect(await apagarTudo('diarista')).toMatchObject({
    ok: false,
    bloqueios: ['A lei manda guardar o que se pagou ou se deve, o ponto e o que o governo recebeu: extra (13).'],
  })
  expect(await banco.buscar(`${RAIZ}/extras`)).toMatchObject(diarias)
})

// Each row gives a collection, the fields that block the deletion and those that release it. The
// same document x is written twice: first it must cause a refusal and survive unchanged, then it
// must let the record go. For holidays, a payment date blocks even while the status is still
// Programada.
test.each<[string, object, object]>([
  ['contracheques', {}, { funcionarioId: 'outra' }],
  ['contracheques_importados', {}, { funcionarioId: 'outra' }],
  ['extras', { status: 'sem_valor' }, { status: 'cancelado' }],
  ['rescisoes', { situacao: 'confirmada' }, { situacao: 'desfeita' }],
  ['ferias', { status: 'Programada', pagoEm: '2026-11-03' }, { status: 'Programada' }],
  ['ferias', { status: 'Paga' }, { status: 'Cancelada' }],
  ['despesas_campo', { situacao: 'pendente' }, { situacao: 'recusada' }],
  ['despesas_campo', { situacao: 'aprovada' }, { situacao: 'recusada' }],
  ['pontos', { metodo: 'importado', data: '2026-11-03T11:00:00.000Z' }, { funcionarioId: 'outra' }],
])('%s: o que prova trabalho ou dinheiro segura a ficha, e o resto, não', async (colecao, segura, solta) => {
  // Rows of one collection share this id, which works because the previous row ended with the
  // record deleted.
  const id = `um-${colecao}`
  const dela = { funcionarioId: id, competencia: '2026-11', data: '2026-11-03' }
  await gravar(`funcionarios/${id}`, { nome: 'Ana', status: 'Ativo' })
  await gravarSo(`${colecao}/x`, { ...dela, ...segura })
  expect(await apagarTudo(id)).toMatchObject({ ok: false, bloqueios: [expect.stringContaining('A lei manda guardar')] })
  expect(await ler(`${colecao}/x`)).toMatchObject(segura)
  await gravarSo(`${colecao}/x`, { ...dela, ...solta })
  expect(await apagarTudo(id)).toMatchObject({ ok: true })
  expect(await ler(`funcionarios/${id}`)).toBeNull()
})

test('de quem saiu, apagam-se o rosto e as fotos, também os de outra ficha sua, e ficam o ponto e os contracheques', async () => {
  const [dela, deAntes] = [await fotografar('saiu'), await fotografar('juntada')]
  // Yesterday, not today: on the last day itself the person still counts as working, and the face
  // and photo would be kept.
  const ficha = { nome: 'Ana Lima', status: 'Desligado', desligamentoEm: somarDias(hoje(), -1) }
  await gravar('funcionarios/saiu', { ...ficha, fotoUrl: dela.fotoUrl, juntouFichas: ['juntada'] })
  await gravar('contracheques/c', { funcionarioId: 'saiu', competencia: '2026-11' })
  await gravar('pontos/digitada', { funcionarioId: 'saiu', data: '2026-11-03T11:00:00.000Z' })
  await gravar('biometria/de-hoje', { funcionarioId: 'saiu', ativo: false, fotoUrl: dela.fotoUrl })
  await gravar('biometria/de-antes', { funcionarioId: 'juntada', ativo: false })
  await gravar('biometria/da-bia', { funcionarioId: 'bia', ativo: true })
  const fotos = () => Promise.all([dela.responde(), deAntes.responde()])

  // Sem se saber o que há, não se apaga nada.
  const { paginas } = Banco.prototype
  // The original paginas was taken before the spy replaced it, so calling it here does not loop
  // back into the spy. A plain function is needed because an arrow function would not receive the
  // Banco instance as this.
  const espia = vi.spyOn(Banco.prototype, 'paginas').mockImplementation(function (this: Banco, colecao, busca) {
    if (colecao.endsWith('/ferias')) throw new Error('disco')
    return paginas.call(this, colecao, busca)
  })
  // Covers a failed assertion before the explicit restore below; otherwise the failing ferias read
  // would carry over into later tests.
  onTestFinished(() => espia.mockRestore())
  expect(await apagarTudo('saiu')).toMatchObject({ ok: false, bloqueios: ['Não consegui conferir: férias.'] })
  espia.mockRestore()
  expect([await fotos(), await ler('biometria/de-hoje')]).toEqual([[200, 200], expect.anything()])

  // The answer stays ok: false because the payslip keeps the record, yet the face and photos do
  // go, and the second sentence reports that.
  const daLei = expect.stringMatching(/^A lei manda guardar .*contracheque \(1\)/)
  expect(await apagarTudo('saiu')).toMatchObject({
    ok: false,
    bloqueios: [daLei, 'O rosto e a foto foram apagados.'],
  })
  expect(await fotos()).toEqual([404, 404])
  expect(await ler('funcionarios/saiu')).toMatchObject({ ...ficha, fotoUrl: '' })
  // The last two are the biometrics of this person and of the record merged into theirs, found
  // through juntouFichas. Another person's biometrics must remain.
  const ficaram = ['contracheques/c', 'pontos/digitada', 'biometria/da-bia', 'biometria/de-hoje', 'biometria/de-antes']
  expect((await Promise.all(ficaram.map(ler))).map(Boolean)).toEqual([true, true, true, false, false])
  // A single entry is expected, so the earlier attempt that failed on ferias must have left no
  // trace in the log.
  const trilha = await banco.buscar(`${RAIZ}/logs`, { filtros: [['docId', '==', 'saiu']] })
  expect(trilha).toMatchObject([{ resumo: 'Apagou o rosto e a foto de "Ana Lima": pediu por escrito' }])
  // Nothing is left to erase the second time, so only the legal reason comes back.
  expect(await apagarTudo('saiu')).toMatchObject({ bloqueios: [daLei] })
})

test.each<[string, object, string]>([
  ['ainda trabalha', { status: 'Ativo' }, 'A lei'],
  ['sai hoje', { status: 'Desligado', desligamentoEm: hoje() }, 'A lei'],
  ['saiu, e só falta tirar-lhe o acesso', { status: 'Desligado', desligamentoEm: '2026-06-30' }, 'ainda entra'],
])('quem %s continua com o rosto e a foto', async (quem, ficha, porque) => {
  const id = quem.replace(/\W/g, '-')
  const { fotoUrl, responde } = await fotografar(id)
  await gravar(`funcionarios/${id}`, { nome: 'Ana', fotoUrl, ...ficha })
  await gravar(`biometria/${id}`, { funcionarioId: id, ativo: true })
  // Each row needs its own obstacle: a clock record brings the legal refusal, while the person who
  // left has only a user account, so the refusal can come from nothing else.
  if (porque === 'A lei') await gravar(`pontos/${id}`, { funcionarioId: id, data: '2026-06-03T11:00:00.000Z' })
  else await gravar(`usuarios/${id}`, { nome: 'Ana', funcionarioId: id, role: 'Colaborador' })
  expect(await apagarTudo(id)).toMatchObject({ ok: false, bloqueios: [expect.stringContaining(porque)] })
  expect([await responde(), await ler(`biometria/${id}`)]).toEqual([200, expect.anything()])
})

test('de quem desistiu antes de começar não fica a foto, a declaração, o histórico nem a admissão por aprovar', async () => {
  await gravar('config/dp', { cargos: CARGOS_COM_CBO })
  await gravar('empresas/e', empresaPronta({}, { id: 'e' }))
  await gravar('esocial_config/e', { ambiente: 'falso' })
  const [foto, declaracao] = [
    await fotografar('candidata'),
    await fotografar('candidata', 'pessoal/declaracoes-pf/candidata'),
  ]
  const segredos = { nomeMae: 'Rosa Prado', banco: '341', agencia: '0001', conta: '98765-4' }
  const admissao = somarDias(hoje(), 10)
  const ficha = fichaPronta({ id: 'candidata', empresaId: 'e', admissao, fotoUrl: foto.fotoUrl, ...segredos })
  await gravar('funcionarios/candidata', ficha)
  // The admission event is drafted by triggers after the record is written, from the settings
  // stored above. Without this wait the draft might not exist yet, and its later absence would
  // prove nothing.
  await gatilhos.esperar()
  const doGoverno = () =>
    banco.buscar(`${RAIZ}/esocial_eventos`, { filtros: [['referencia.funcionarioId', '==', 'candidata']] })
  expect(await doGoverno()).toMatchObject([{ codigo: 'S-2200', situacao: 'rascunho' }])

  expect(await chamar(rh)({ orgId: ORG, acao: 'excluir', fichaId: 'candidata' })).toMatchObject({
    historico: { temHistorico: false },
  })
  await gatilhos.esperar()
  expect(await ler('funcionarios/candidata')).toBeNull()
  expect([await foto.responde(), await declaracao.responde()]).toEqual([404, 404])
  expect(await doGoverno()).toEqual([])
  const historico = await banco.buscar(`${RAIZ}/funcionarios_historico`, {
    filtros: [['fichaId', '==', 'candidata']],
  })
  // Exactly one entry remains, and its empty mudancas shows that the bank details and the mother's
  // name do not live on in the history.
  expect(historico).toMatchObject([{ tipo: 'apagou', mudancas: [] }])
})

test.each<[string, object, boolean]>([
  ['o governo recusou sai com a ficha', { situacao: 'rejeitado' }, true],
  ['pode ter chegado ao governo segura a ficha', { situacao: 'na_fila', emDuvida: true }, false],
])('a admissão que %s', async (qual, evento, ok) => {
  // The titles are 33 and 42 characters long, which gives the two rows different ids.
  const id = `admitida-${qual.length}`
  await gravar(`funcionarios/${id}`, { nome: 'Ana', status: 'Ativo' })
  await gravarSo(`esocial_eventos/da-${qual.length}`, {
    codigo: 'S-2200',
    referencia: { funcionarioId: id },
    ...evento,
  })
  expect(await apagarTudo(id)).toMatchObject({ ok, mencoes: 0 })
  // Record and event share one fate: both vanish when the deletion is accepted, and both remain
  // when it is refused.
  expect([await ler(`funcionarios/${id}`), await ler(`esocial_eventos/da-${qual.length}`)].map(Boolean)).toEqual([
    !ok,
    !ok,
  ])
})

test('a foto da ficha que se junta a outra passa a ser da que fica, e sai com ela', async () => {
  const { fotoUrl, responde } = await fotografar('repetida')
  await gravar('funcionarios/repetida', { nome: 'Bia', fotoUrl })
  await gravar('funcionarios/bia', { nome: 'Bia' })
  await chamar(rh)({ orgId: ORG, acao: 'juntar', manterId: 'bia', sairId: 'repetida' })
  // Checking before the triggers finish could find the photo still there even if the merge were
  // about to remove it. The file stays in the folder of the record that left, so its address, now
  // on the remaining record, is what must keep it alive.
  await gatilhos.esperar()
  expect([await responde(), await ler('funcionarios/bia')]).toEqual([200, expect.objectContaining({ fotoUrl })])
  await chamar(rh)({ orgId: ORG, acao: 'excluir', fichaId: 'bia' })
  await gatilhos.esperar()
  expect(await responde()).toBe(404)
})
