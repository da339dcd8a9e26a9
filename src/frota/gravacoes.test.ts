/*
 * Exercises the fleet's writes against a real test server, to pin down what it accepts, what it
 * refuses and what survives when two people work at once. The tests prepare documents through the
 * server's own database handle, then act through the client functions the screens use, as a
 * signed-in 'Operacional'. Many of them build a change from an outdated reading and expect either
 * a refusal or a save that leaves the colleague's work alone. The server is shared by the whole
 * file, so documents stay between tests and each test uses its own ids.
 */
import { apagarDocumento, documentoPorCaminho } from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { assinaturaDeExemplo } from '@/data/demonstracao/foto'
import { addItem, setItem, updateItem } from '@/data/gravacao/itens'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { formularioDoVeiculo } from './cadastrar/formularioDoVeiculo'
import { salvarVeiculo } from './cadastrar/salvarVeiculo'
import { type FormularioDaCnh, gravarCnh } from './condutores/gravarCnh'
import { gravarDecisao } from './conferir/useDecisaoDaVistoria'
import { cancelamentoDoAviso } from './consertar/manutencao'
import { escolhaDoCondutor, indicacaoDaMulta, lerMulta, montarMulta, mudancaDaSituacao } from './multas/multa'
import { assinaturaDoRegistro, montarVistoria } from './regras/registroDaVistoria'
import { lerVeiculo } from './regras/veiculo'
import { completarVistoria, vistoriaEmBranco } from './regras/vistoria'
import type { Veiculo, Vistoria } from './tipos'

/**
 * `banco` is the server side: it can put in place states that this session may not write itself,
 * such as a driver's `liberacao`. What is under test goes through addItem, updateItem, setItem and
 * the functions built for the screens.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const { banco, gatilhos, uids } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * Matches on part of the code, so a prefix before 'permission-denied' does not matter. Refusals
 * that explain themselves are checked by their message instead.
 */
const NEGADO = { code: expect.stringContaining('permission-denied') }
const CADASTROS = { postos: [], clientes: [], contratos: [] }
const OPERACIONAL = { nome: 'Marta', escolhePessoas: false }
const novo = formularioDoVeiculo(null)
const cadastrar = (campos: Partial<typeof novo>) =>
  salvarVeiculo({
    form: { ...novo, ...campos },
    aoAbrir: novo,
    veiculo: null,
    cadastros: CADASTROS,
    quem: OPERACIONAL,
  })

// The first plate is typed in lower case and stored as ABC1D23; the second attempt differs by case
// and a hyphen, and still counts as the same plate.
test('quem cuida da frota cadastra e muda um carro; a placa é de um só, e o km não se digita de novo', async () => {
  await expect(cadastrar({ placa: 'abc1d23', kmInicial: '1000' })).resolves.toBe('Veículo ABC1D23 cadastrado.')
  await expect(cadastrar({ placa: 'ABC-1D23' })).rejects.toThrow()
  const [guardado] = await banco.buscar<Veiculo>(`${RAIZ}/veiculos`)
  const veiculo = lerVeiculo(guardado, guardado!.id)
  // The form as it was opened. The colleague's note is written after this, so neither `aoAbrir`
  // nor `form` knows of it.
  const aoAbrir = formularioDoVeiculo(veiculo)
  // Enquanto isso, um colega anotou outra coisa.
  await banco.atualizar(`${RAIZ}/veiculos/${veiculo.id}`, { observacoes: 'Cheira a fumo.' })
  // Colour is the one field that differs from the opened form. Saving must change it and leave the
  // newer note standing, instead of putting back the empty one from the opening.
  const form = { ...aoAbrir, cor: 'Azul' }
  await salvarVeiculo({ form, aoAbrir, veiculo, cadastros: CADASTROS, quem: OPERACIONAL })
  const depois = await banco.ler<Veiculo>(`${RAIZ}/veiculos/${veiculo.id}`)
  expect(depois).toMatchObject({ cor: 'Azul', observacoes: 'Cheira a fumo.', kmAtual: 1000 })
  // Two direct writes that go round the form: taking the odometer from 1,000 to 5, and naming
  // oneself among those who confirm this car's inspections. The server itself has to refuse both.
  await expect(updateItem('veiculos', veiculo.id, { kmAtual: 5 })).rejects.toMatchObject(NEGADO)
  await expect(updateItem('veiculos', veiculo.id, { recebedoresUids: [uids.Operacional] })).rejects.toMatchObject(
    NEGADO,
  )
  // The permitted way to deal with the km is a release that records who gave it and why, here
  // under the session's own uid.
  const liberacaoKm = { porUid: uids.Operacional, porNome: 'Marta', motivo: 'Painel trocado', em: new Date() }
  await updateItem('veiculos', veiculo.id, { liberacaoKm })
})

test('o aviso que um colega já mandou para a oficina não se cancela: o carro sairia de lá sem a baixa', async () => {
  await banco.criar(`${RAIZ}/veiculos/van`, { placa: 'VAN1A23', situacao: 'ativo' })
  // The two records differ in `status` alone, so the same cancellation passing on one and failing
  // on the other shows that the stored status decides, not what the client believes.
  const comStatus = (status: string) => ({ veiculoId: 'van', status, origem: 'aviso' })
  await banco.criar(`${RAIZ}/frota_manutencoes/so-aviso`, comStatus('aviso'))
  await banco.criar(`${RAIZ}/frota_manutencoes/na-oficina`, comStatus('aberta'))
  const cancelar = (id: string) => updateItem('frota_manutencoes', id, cancelamentoDoAviso('Não procede'))
  await cancelar('so-aviso')
  await expect(cancelar('na-oficina')).rejects.toMatchObject(NEGADO)
})

test('a multa que um colega pagou entretanto continua paga: quem a indica, ou a assume, ouve-o', async () => {
  // This is the fine as a screen read it before a colleague paid it; the stored one is already
  // 'paga'.
  const multa = { situacao: 'a-indicar', motivo: '', condutor: null } as const
  await banco.criar(`${RAIZ}/frota_multas/m1`, { ...multa, situacao: 'paga' })
  // Both changes are computed from the outdated reading and would take the fine out of 'paga'.
  const mudancas = [indicacaoDaMulta(multa, '2026-06-10', 'Rui'), mudancaDaSituacao(multa, 'nao-indicar', 'Do diretor')]
  for (const mudanca of mudancas)
    await expect(updateItem('frota_multas', 'm1', mudanca)).rejects.toThrow('já está paga')
  // Built from the current reading, the same indication goes through: it records the date and
  // leaves the fine paid.
  await updateItem('frota_multas', 'm1', indicacaoDaMulta({ ...multa, situacao: 'paga' }, '2026-06-10', 'Rui'))
  expect(await banco.ler(`${RAIZ}/frota_multas/m1`)).toMatchObject({ situacao: 'paga', indicadaEm: '2026-06-10' })
})

test('a mesma notificação não se lança duas vezes no carro, a não ser que a primeira se tenha cancelado', async () => {
  // 'E4.100-250' and 'e4100250' are the same notice: punctuation and letter case do not make it a
  // new one.
  const notificacao = { ...lerMulta({ auto: 'E4.100-250' }, ''), veiculoId: 'v9' }
  const lancar = (dados: object) =>
    addItem('frota_multas', { ...montarMulta(notificacao, { uid: 'ana', nome: 'Ana' }, ''), ...dados })
  const id = await lancar({})
  await expect(lancar({ auto: 'e4100250' })).rejects.toThrow('já está lançada')
  // A different notice on the same car is accepted, but it cannot be renamed into the first one
  // afterwards: the check covers changes as well as new entries.
  const outra = await lancar({ auto: 'E4100251' })
  await expect(updateItem('frota_multas', outra, { auto: 'E4100250' })).rejects.toThrow('já está lançada')
  // The same number on another car is no duplicate; the rule looks at car and notice together.
  await lancar({ veiculoId: 'v8' })
  // Cancelling frees the number, so it can be launched again. From then on the cancelled fine
  // cannot be reopened, as that would leave two live ones for the same notice.
  await updateItem('frota_multas', id, mudancaDaSituacao({ situacao: 'a-indicar' }, 'cancelada', 'Era outra placa'))
  await lancar({})
  await expect(updateItem('frota_multas', id, { situacao: 'a-indicar' })).rejects.toThrow('já está lançada')
})

test('o condutor da multa é o que se indicou ao órgão, ainda que um colega escolhesse outro ao mesmo tempo', async () => {
  const pessoa = (nome: string) => ({ uid: nome.toLowerCase(), nome, origem: 'manual' as const, usoId: '' })
  // The reading that still has Ana as the driver. The stored fine moves on to Bia before the
  // indication is sent.
  const lida = { situacao: 'a-indicar', motivo: '', condutor: pessoa('Ana') } as const
  const mudar = (dados: object) => updateItem('frota_multas', 'm2', dados)
  await banco.criar(`${RAIZ}/frota_multas/m2`, { ...lida, indicadaEm: '' })
  await mudar({ condutor: pessoa('Bia') })
  // Refused because it would report to the authority a person the screen showed but the fine no
  // longer has. With Bia in the reading, the next line passes.
  await expect(mudar(indicacaoDaMulta(lida, '2026-06-10', 'Rui'))).rejects.toThrow('outro condutor')
  await mudar(indicacaoDaMulta({ ...lida, condutor: pessoa('Bia') }, '2026-06-10', 'Rui'))
  // Once the driver has been indicated, a bare change of `condutor` is refused.
  await expect(mudar({ condutor: pessoa('Ana') })).rejects.toThrow('outro condutor')
  expect(await banco.ler(`${RAIZ}/frota_multas/m2`)).toMatchObject({ situacao: 'indicada', condutor: { nome: 'Bia' } })
  // Em recurso ainda se troca, e quem se escolhe então não passa por já indicado.
  await mudar(mudancaDaSituacao({ situacao: 'indicada' }, 'recorrida'))
  // What a screen holds after the indication. The next call blanks `indicadaEm` to play a screen
  // opened before it: that screen does not know the date has to be cleared, so its choice is
  // refused.
  const indicada = { condutor: pessoa('Bia'), indicadaEm: '2026-06-10' }
  await expect(mudar(escolhaDoCondutor({ ...indicada, indicadaEm: '' }, pessoa('Ana')))).rejects.toThrow('já o indicou')
  // Still Bia, now tied to a recorded use: the person is the same, so the indication date stays.
  await mudar(escolhaDoCondutor(indicada, { ...pessoa('Bia'), origem: 'uso', usoId: 'u' }))
  expect(await banco.ler(`${RAIZ}/frota_multas/m2`)).toMatchObject({
    condutor: { usoId: 'u' },
    indicadaEm: '2026-06-10',
  })
  // Another person takes over, and the date is emptied because Ana was never the one indicated.
  await mudar(escolhaDoCondutor(indicada, pessoa('Ana')))
  expect(await banco.ler(`${RAIZ}/frota_multas/m2`)).toMatchObject({ condutor: { nome: 'Ana' }, indicadaEm: '' })
})

test('a CNH se grava sem mexer na liberação, que é do Administrador, nem no que um colega renovou', async () => {
  const cnh = `${RAIZ}/frota_condutores/ana`
  // Passes the form as opened and the form as sent, so each call can say exactly which fields the
  // person touched.
  const salvar = (aoAbrir: FormularioDaCnh, mudou: Partial<FormularioDaCnh>) =>
    gravarCnh({ uid: 'ana', nome: 'Ana' }, aoAbrir, { ...aoAbrir, ...mudou }, { uid: uids.Operacional, nome: 'Marta' })
  const antiga = { numero: '01234567890', categorias: 'B', validade: '2026-01-01' }
  await salvar({ numero: '', categorias: '', validade: '' }, antiga)
  expect(await banco.ler(cnh)).toMatchObject({ nome: 'Ana', ...antiga })
  // Between the opening and the save, the validity was renewed to 2036 and a release was granted.
  await banco.atualizar(cnh, { validade: '2036-01-01', liberacao: { ate: '2026-01-01', motivo: 'Já renovou' } })
  // The sent form still carries the 2026 validity, but it equals the opened one and so must not
  // overwrite 2036. Just the categories change.
  await salvar(antiga, { categorias: 'AB' })
  expect(await banco.ler(cnh)).toMatchObject({
    categorias: 'AB',
    validade: '2036-01-01',
    liberacao: { ate: '2026-01-01' },
  })
  // Removing the release is refused like any other write to it.
  await expect(setItem('frota_condutores', 'ana', { liberacao: null })).rejects.toMatchObject(NEGADO)
})

test('a vistoria se confirma com assinatura, ou se recusa com motivo, e uma vez só', async () => {
  const agoraISO = new Date().toISOString()
  const quem = { uid: uids.Operacional, nome: 'Marta', agoraISO, geo: null }
  const form = { ...completarVistoria(vistoriaEmBranco('Mensal'), null), veiculoId: 'x', km: 10 }
  const registro = montarVistoria(form, { uid: 'ana', nome: 'Ana' }, { agoraISO, geo: null, assinatura: 'data:' })
  // The signature is kept in its own collection under the inspection's id, so a decision needs
  // both documents in place.
  for (const id of ['v1', 'v2']) {
    await banco.criar(`${RAIZ}/vistorias/${id}`, registro)
    await banco.criar(`${RAIZ}/frota_assinaturas/${id}`, assinaturaDoRegistro(registro, 'data:'))
  }
  // Lets the triggers set off by these creations finish before the decisions are written over the
  // same documents.
  await gatilhos.esperar()
  const assinatura = assinaturaDeExemplo('Ana')
  // Approval carries a signature, which lands in the signature document; refusal carries a reason
  // and no signature.
  await gravarDecisao('v1', { ...quem, aprovada: true, assinatura })
  await gravarDecisao('v2', { ...quem, aprovada: false, assinatura: null, motivo: 'O tanque voltou vazio.' })
  expect(await banco.ler<Vistoria>(`${RAIZ}/vistorias/v1`)).toMatchObject({
    status: 'Aprovada',
    aprovadorNome: 'Marta',
  })
  expect(await banco.ler(`${RAIZ}/frota_assinaturas/v1`)).toMatchObject({ aprovador: assinatura })
  expect(await banco.ler(`${RAIZ}/vistorias/v2`)).toMatchObject({
    status: 'Reprovada',
    motivoReprovacao: 'O tanque voltou vazio.',
  })
  // v2 was refused above, and a complete approval no longer changes that.
  await expect(gravarDecisao('v2', { ...quem, aprovada: true, assinatura })).rejects.toThrow('já decidiu')
})

test('o carro que está com alguém, ou com um conserto por acabar, não se apaga: ninguém o devolveria nem lhe daria baixa', async () => {
  // Deletes as 'Admin', so the refusals below come from the state of the car and not from a lack
  // of rights.
  const { banco: doAdmin } = await entrarNoTeste(servidor, 'Admin')
  const apagar = (id: string) => apagarDocumento(documentoPorCaminho(doAdmin, RAIZ, 'veiculos', id))
  const ultimaVistoria = { id: 'r1', tipo: 'Retirada', em: '2026-11-30T12:00:00.000Z', motoristaNome: 'Ana' }
  // The last inspection is a pick-up with no return after it, which means Ana still has the car.
  await banco.criar(`${RAIZ}/veiculos/na-rua`, { placa: 'RUA1A23', situacao: 'ativo', ultimaVistoria })
  await banco.criar(`${RAIZ}/veiculos/parado`, { placa: 'PAR1A23', situacao: 'ativo' })
  await banco.criar(`${RAIZ}/frota_manutencoes/conserto`, { veiculoId: 'parado', status: 'aberta', origem: 'frota' })
  await expect(apagar('na-rua')).rejects.toThrow('Este carro está com Ana: espere a devolução.')
  await expect(apagar('parado')).rejects.toThrow('Este carro tem um conserto aberto: conclua-o ou cancele-o antes.')
  // Finishing the repair is the one thing that changes before the same deletion succeeds.
  await banco.atualizar(`${RAIZ}/frota_manutencoes/conserto`, { status: 'concluida' })
  await apagar('parado')
  expect(await banco.ler(`${RAIZ}/veiculos/parado`)).toBeNull()
})
