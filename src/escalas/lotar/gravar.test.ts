/*
 * Exercises the writes to escalas end to end: single saves, batches, undoing, closing and
 * reopening, and the refusals the server gives. A test seeds documents, builds a cadastros
 * snapshot from the copies it holds, calls the operation with that snapshot and reads the document
 * back. The distance between the snapshot and what is stored by then is often the very thing
 * tested. One server and one signed-in actor serve the whole run, so documents left by a test
 * remain for the next ones. Tests that depend on triggers wait for them before reading. The last
 * test narrows the actor's access and does not restore it, so it has to stay last.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import { Instante } from '@nuvem/comum/valores'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { type Dia, diaDaSemana, somarDias, somarMeses } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { updateItem } from '@/data/gravacao/itens'
import { gravarEmLote } from '@/data/gravacao/lote'
import { naData } from '@/data/passado/passado'
import { lerAtorAtual, ligarAtor } from '@/sessao/atual'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { soOAlcance } from '@/sessao/permissoes/limites'
import { folgaNaData, jornadaNaData, retratoDaJornada } from '../jornada/jornadaPorData'
import { diaEmQueFoiCriada, diaEmQueFoiEncerrada, lotacaoValiaEm } from '../jornada/lotacao'
import { lotacaoNoPeriodo } from '../jornada/lotacaoNoPeriodo'
import { lotadosNoDia, passaAOutroPosto } from '../jornada/lotacoesVividas'
import type { Lotacao, LoteDeEscala, MovimentoDoPosto } from '../tipos'
import { pedemOutraPublicacao } from './camposDoLote'
import { faltaNoHorario } from './conferirLotacao'
import { criarLotacao, encerrarLotacao, gravarLotacao, reabrirLotacao } from './gravarLotacao'
import { aplicarLote, desfazerLote } from './gravarLote'
import type { MudancaEmLote } from './mudancaEmLote'
import { jornadaDoPosto, lotacaoNaReserva, lotar, lotarEquipe, membroDaEquipe, turnosDoPosto } from './novaLotacao'
import { cadastrosDeTeste, lotacaoDeTeste as lotacao, POSTOS_DE_TESTE } from './paraTestes'
import { planoDeDesfazerLote } from './planoDeDesfazer'
import { planoDoLote } from './planoDoLote'
import { avisoDaEdicao, desfazerRepeticao, salvarEdicao } from './salvarEdicao'

/**
 * Signs in once, at module level, as RH. The refusals below about permissions are therefore what
 * this role meets, until the last test narrows it.
 */
const { servidor } = await entrarNoAmbienteDeTeste('RH')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * Puts back the id that guardar leaves out of the stored data, so the result can go straight into
 * a snapshot or into another operation.
 */
const ler = async (id: string) => ({ ...(await servidor.banco.ler<Lotacao>(`${RAIZ}/escalas/${id}`))!, id })

/**
 * Seeds by writing to the database directly, without the save functions under test, so a state
 * they would refuse can still be set up. It returns the very objects it received: after a later
 * write they are stale copies, and several tests rely on that.
 */
async function guardar(...escalas: Lotacao[]): Promise<Lotacao[]> {
  await Promise.all(escalas.map(({ id, ...dados }) => servidor.banco.gravar(`${RAIZ}/escalas/${id}`, dados)))
  return escalas
}

/**
 * Fifteen hours UTC is still the same calendar date across the Americas, so the instant does not
 * slip to a neighbouring day when it is read back as a local date.
 */
const ha = (dias: number) => Instante.deData(new Date(`${somarDias(hoje(), -dias)}T15:00:00Z`))

/**
 * A fragment of the refusal message; toThrow with a string matches any message that contains it.
 */
const MES_PAGO = 'um mês em que a folha da pessoa já se fechou'

/**
 * The snapshot is fixed when pedir is called, but the plan is made and applied only when the
 * returned function runs. A test can thus change the database in between, as a colleague would
 * after the preview. Passing undefined as the second argument falls back to today, and that date
 * wins over an aPartirDe inside campos.
 */
function pedir(escalas: Lotacao[], aPartirDe = hoje(), campos: MudancaEmLote = { tipoJornada: '5x2' }) {
  const mudanca = { ...campos, aPartirDe }
  const ids = new Set(escalas.map(({ id }) => id))
  const pedido = { ids, mudanca, cadastros: cadastrosDeTeste(escalas), hoje: hoje(), mesAnteriorAberto: () => true }
  return () => aplicarLote(pedido, planoDoLote(pedido), 'novo contrato')
}

// In a 12x36 cycle the base day is a day of work and the next one is off, so with no base the
// admission date has to stand in for it.
test('o ciclo sem dia-base conta da admissão em toda parte, e o lote que o apagou ainda se desfaz', async () => {
  const { banco, gatilhos } = servidor
  const [dora] = await guardar(lotacao('dora', { tipoJornada: '12x36', diaBase: '' }))
  // With no employee record yet there is no admission to count from, so the base must still be
  // empty once the triggers have run.
  await gatilhos.esperar()
  expect((await ler('dora')).diaBase).toBe('')
  await banco.gravar(`${RAIZ}/funcionarios/dora`, { nome: 'Dora', admissao: '2020-03-04' })
  await gatilhos.esperar()
  // One day after the admission is the off day of the two-day cycle, which shows the count starts
  // at the admission.
  expect(folgaNaData(await ler('dora'), '2020-03-05')).toBe(true)

  // Now the base is set by hand one day later than the admission, so that a batch has a real value
  // to erase.
  await banco.atualizar(`${RAIZ}/escalas/dora`, { diaBase: '2020-03-05' })
  const fichas = { dora: { admissao: '2020-03-04' } }
  // The copy in hand still has the empty base it was seeded with, so the snapshot is given the new
  // one explicitly; it is the value the undo must bring back.
  const antes = cadastrosDeTeste([{ ...dora!, diaBase: '2020-03-05' }], fichas)
  const pedido = { ids: new Set(['dora']), mudanca: { diaBase: '' }, cadastros: antes, hoje: hoje() }
  const plano = { ...pedido, mesAnteriorAberto: () => true }
  const { lote } = (await aplicarLote(plano, planoDoLote(plano), '')) as { lote: LoteDeEscala }
  await gatilhos.esperar()
  const depois = await ler('dora')
  // The batch asked for an empty base, yet the stored one is the admission date. The undo must
  // accept that difference as its own doing and still restore the erased value.
  expect(depois.diaBase).toBe('2020-03-04')
  expect(planoDeDesfazerLote(lote, cadastrosDeTeste([depois], fichas), hoje()).restaurar).toMatchObject([
    { escalaId: 'dora', patch: { diaBase: '2020-03-05' } },
  ])
})

test('o ciclo de quem já foi empregado, voltou por diária e é contratado conta da contratação, e não da volta', async () => {
  const { banco, gatilhos } = servidor
  const ficha = `${RAIZ}/funcionarios/joel`
  await banco.gravar(ficha, { nome: 'Joel', vinculo: 'Freelancer', admissao: '2020-08-01' })
  // Lets the first record settle as a day-rate worker before the contract changes; otherwise the
  // triggers of both writes could run over the same final state.
  await gatilhos.esperar()
  // A escala grava-se com a ficha: quando o gatilho corre, as duas já dizem o contrato novo.
  await banco
    .semGatilhos()
    .gravar(`${RAIZ}/escalas/joel`, { ...lotacao('joel', { tipoJornada: '12x36', diaBase: '' }) })
  // The escala was stored with triggers off, so this update is what sets them going. The base must
  // come out as the contract date in December, not the day-rate admission in August.
  await banco.atualizar(ficha, {
    vinculo: 'CLT - Prazo Indeterminado',
    admissao: '2020-12-14',
    valeDesde: '2020-12-14',
  })
  await gatilhos.esperar()
  expect((await ler('joel')).diaBase).toBe('2020-12-14')
})

// Moving the base by one day in a two-day cycle turns each work day into a day off. A corrected
// admission must therefore leave the base at the old date, written down explicitly.
test('corrigir a admissão não troca os dias de trabalho pelas folgas, nem nas escalas de antes', async () => {
  const { banco, gatilhos } = servidor
  const semBase = { funcionarioId: 'iris', tipoJornada: '12x36', diaBase: '' }
  // Two past schedules without a base: one ends after the admission and belongs to this contract,
  // the other ends two years earlier, before the admission, and belongs to a previous one.
  const deAntes = { ...retratoDaJornada(semBase), ate: '2020-06-30' }
  const doOutroContrato = { ...deAntes, ate: '2018-06-30' }
  // Guardadas como as de antes de o dia-base se gravar sozinho.
  const mudo = banco.semGatilhos()
  await mudo.gravar(`${RAIZ}/funcionarios/iris`, { nome: 'Íris', admissao: '2020-03-04' })
  const iris = { ...semBase, jornadasAnteriores: [doOutroContrato, deAntes] }
  const escalas = [lotacao('iris', iris), lotacao('iris-velha', { ...semBase, status: 'Inativo' })]
  for (const { id, ...dados } of escalas) await mudo.gravar(`${RAIZ}/escalas/${id}`, dados)

  await banco.atualizar(`${RAIZ}/funcionarios/iris`, { admissao: '2020-03-05' })
  await gatilhos.esperar()
  const diaBase = '2020-03-04'
  // The base is the admission as it was before the correction. The schedule that ended before that
  // admission stays null, since this contract's date says nothing about it.
  expect(await ler('iris')).toMatchObject({ diaBase, jornadasAnteriores: [{ diaBase: null }, { diaBase }] })
  expect(await ler('iris-velha')).toMatchObject({ diaBase })
})

// The opposite of the correction above: nobody has worked yet, so there are no lived days to
// protect and the base follows the admission from day +10 to day +11.
test('adiada a admissão de quem ainda não começou, o primeiro dia continua a ser de trabalho', async () => {
  const { banco, gatilhos } = servidor
  const [marcada, adiada] = [10, 11].map(dias => somarDias(hoje(), dias))
  await banco.gravar(`${RAIZ}/funcionarios/nara`, { nome: 'Nara', admissao: marcada })
  // This second lotação has its own base, day +9, set by hand. It has to stay there when the
  // admission moves, because it was not derived from it.
  const doPar = { funcionarioId: 'nara', tipoJornada: '12x36', diaBase: somarDias(marcada!, -1) }
  await guardar(lotacao('nara', { tipoJornada: '12x36', diaBase: '' }), lotacao('par', doPar))
  await gatilhos.esperar()
  await banco.atualizar(`${RAIZ}/funcionarios/nara`, { admissao: adiada })
  await gatilhos.esperar()
  expect([(await ler('nara')).diaBase, (await ler('par')).diaBase]).toEqual([adiada, doPar.diaBase])
})

test('o maior lote entra inteiro, com carimbo e histórico, e se desfaz uma vez só', async () => {
  // Nine hundred documents, checked at the last one after applying and at the first after undoing,
  // so a batch that stopped halfway would show.
  const escalas = await guardar(...Array.from({ length: 900 }, (_, i) => lotacao(`l${i}`)))
  const aplicado = await pedir(escalas)()
  expect(aplicado.recusa).toBeUndefined()
  const { lote } = aplicado as { lote: LoteDeEscala }
  expect(await ler('l899')).toMatchObject({
    tipoJornada: '5x2',
    jornadasAnteriores: [{ tipoJornada: '6x1' }],
    alteracaoDaEscala: { loteId: lote.id, motivo: 'novo contrato' },
  })

  // Undoing is checked against the state the batch left, so the documents are read again; the
  // seeded copies still describe the time before it.
  const cadastros = cadastrosDeTeste(await Promise.all(escalas.map(({ id }) => ler(id))))
  const desfazer = () => desfazerLote({ lote, cadastros, hoje: hoje() }, planoDeDesfazerLote(lote, cadastros, hoje()))
  expect(await desfazer()).toEqual({ resumo: '900 lotações voltaram ao que eram' })
  // The undo takes the added entry out of jornadasAnteriores but leaves its own stamp, marked
  // desfazer, instead of wiping the trace of the change.
  expect(await ler('l0')).toMatchObject({
    tipoJornada: '6x1',
    jornadasAnteriores: [],
    alteracaoDaEscala: { desfazer: true },
  })
  // Same batch and same snapshot, but the first undo has already changed the documents, so the
  // second is refused rather than applied twice.
  expect((await desfazer()).recusa).toMatch(/^Algo mudou desde a conferência/)
})

// A batch is all or nothing: one lotação that differs from the snapshot stops the others too,
// which is why the untouched one is checked at the end.
test('nada se grava se alguém mexeu numa lotação depois da prévia', async () => {
  const aplicar = pedir(await guardar(lotacao('ana'), lotacao('bia')))
  await guardar(lotacao('bia', { tipoJornada: '44h semanais' }))
  expect((await aplicar()).recusa).toMatch(/^Nada foi gravado: alguém mexeu/)
  // A deleted document is told apart from a changed one, with its own message and count. The same
  // prepared request is used again, so its snapshot still has the lotação.
  await servidor.banco.apagar(`${RAIZ}/escalas/bia`)
  expect((await aplicar()).recusa).toMatch(/^Nada foi gravado: 1 lotação\(ões\) foram apagadas/)
  expect((await ler('ana')).tipoJornada).toBe('6x1')
})

test('a transferência tira da trava só os relógios que o posto novo não tem', async () => {
  // Three cases: a clock at the old posto only, one at both, and one with an empty list, which is
  // tied to no posto in particular and so stays allowed.
  const relogios = { velho: ['portaria'], dosDois: ['portaria', 'garagem'], doCliente: [] }
  for (const [id, postosIds] of Object.entries(relogios))
    await servidor.banco.gravar(`${RAIZ}/dispositivos/${id}`, { clienteId: 'c', postosIds })
  const [aberta] = await guardar(
    lotacao('caio', { diaBase: '2020-01-01', dispositivosPermitidos: Object.keys(relogios), pontoLivre: true }),
  )
  // The form differs from the opened copy in the posto alone, so whatever else changes in the
  // stored document is a consequence of the transfer.
  const form = { ...aberta!, postoId: 'garagem', diasAjustados: [] }
  const salva = await salvarEdicao({ aberta: aberta!, form, hoje: hoje(), cadastros: cadastrosDeTeste([aberta!]) })
  expect(avisoDaEdicao(salva, 0)).toBe(
    'Transferida de posto. 1 relógio do posto anterior saiu da trava de ponto. Se o período já foi publicado, publique-o de novo.',
  )
  // Only the first clock leaves the list, which matches the count of one in the notice. The other
  // two and pontoLivre survive.
  const guardada = await ler('caio')
  expect(guardada).toMatchObject({
    postoNome: 'Garagem',
    dispositivosPermitidos: ['dosDois', 'doCliente'],
    pontoLivre: true,
  })
  // A transfer by itself does not change the working pattern, so no past schedule may be recorded.
  expect(guardada.jornadasAnteriores).toBeUndefined()
})

test.each([
  ['trabalha num dia em que folgava', 'sol', true],
  ['folga num dia em que trabalhava', 'lia', false],
])('de quem só num dia %s, é dito se falta publicá-lo', async (_, id, trabalha) => {
  const data = somarDias(hoje(), 3)
  // For the row that ends up working, the weekday of day +3 is made the weekly day off, so the
  // adjusted day really reverses the pattern; the other row has no weekly days off and reverses a
  // work day.
  const [aberta] = await guardar(lotacao(id, { diasFolga: trabalha ? [diaDaSemana(data)] : [] }))
  const form = { ...aberta!, diasAjustados: [{ data, trabalha }] }
  const salva = await salvarEdicao({ aberta: aberta!, form, hoje: hoje(), cadastros: cadastrosDeTeste([aberta!]) })
  // The notice asks for publishing again when a day off becomes a work day, and not when a work
  // day becomes a day off.
  expect(avisoDaEdicao(salva, 0).includes('publique-o de novo')).toBe(trabalha)
})

// The four saves start from the same opened copy. None knows of the others, so a save that wrote
// its whole form would wipe out what the rest had changed.
test('duas pessoas salvam a mesma lotação no mesmo instante, e fica o que cada uma mudou', async () => {
  const [aberta] = await guardar(lotacao('rui'))
  const salvar = (mudanca: object) =>
    salvarEdicao({
      ...{ aberta: aberta!, hoje: hoje(), cadastros: cadastrosDeTeste([aberta!]) },
      form: { ...aberta!, diasAjustados: [], ...mudanca },
    })
  // Lands on a Monday 2 to 8 days ahead, Sunday being 0: from a Wednesday (3) it adds 5, from a
  // Sunday it adds 8. The two days are thus in the future whatever day the test runs.
  const segunda = somarDias(hoje(), 8 - diaDaSemana(hoje()))
  const dias = [segunda, somarDias(segunda, 1)].map(data => ({ data, trabalha: false }))
  await Promise.all([
    salvar({ postoId: 'garagem' }),
    ...dias.map(dia => salvar({ diasAjustados: [dia] })),
    salvar({ horaSaida: '15:00' }),
  ])
  // Both days off must be there, in date order, whichever save got in first.
  expect(await ler('rui')).toMatchObject({ postoId: 'garagem', diasAjustados: dias, horaSaida: '15:00' })
})

// The screen copy is older than the colleague's change. Reopening must not write that copy's days
// over the stored ones.
test('a lotação reaberta como a tela a mostrava guarda a folga que um colega lhe deu entretanto', async () => {
  const alteracaoDaEscala = { porUid: 'u', porNome: 'RH', em: `${somarDias(hoje(), -9)}T15:00:00.000Z` }
  const encerrada = { status: 'Inativo' as const, alteracaoDaEscala }
  const outra = lotacao('ivo2', { funcionarioId: 'ivo', status: 'Inativo' })
  // Two closed lotações of one person: this one ended nine days ago, the other two days ago.
  const [naTela] = await guardar(lotacao('ivo', encerrada), {
    ...outra,
    alteracaoDaEscala: { ...alteracaoDaEscala, em: `${somarDias(hoje(), -2)}T15:00:00.000Z` },
  })
  const folga = { data: somarDias(hoje(), 3), trabalha: false }
  await servidor.banco.atualizar(`${RAIZ}/escalas/ivo`, { diasAjustados: [folga] })
  // The first argument is deliberately the stale copy, without the day off; the other lotação is
  // read fresh.
  await reabrirLotacao(naTela!, [naTela!, await ler('ivo2')])
  expect(await ler('ivo')).toMatchObject({ status: 'Ativo', diasAjustados: [folga] })
})

test('a folga trocada com um colega fica, ainda que a escala nova também folgue nesse dia', async () => {
  // A Saturday 7 to 13 days ahead: from a Wednesday, 6 - 3 + 7 = 10. The following one, a week
  // later, gives a second day of the same kind to compare with.
  const sabado = somarDias(hoje(), 6 - diaDaSemana(hoje()) + 7)
  const [trocada, dada] = [sabado, somarDias(sabado, 7)].map(data => ({ data, trabalha: false }))
  const [leo] = await guardar(lotacao('leo', { diasAjustados: [trocada!, dada!] }))
  // The approved swap covers the first Saturday only. The second has the same adjusted day but no
  // swap behind it.
  const troca = { tipo: 'repasse', estado: 'aprovada', aDia: sabado, bDia: null, aEscalaId: 'leo', bEscalaId: 'mia' }
  await servidor.banco.gravar(`${RAIZ}/escalas_trocas/t`, troca)
  const form = { ...leo!, tipoJornada: '5x2', diasAjustados: leo!.diasAjustados! }
  await salvarEdicao({ aberta: leo!, form, hoje: hoje(), cadastros: cadastrosDeTeste([leo!]) })
  // On 5x2 both Saturdays are off anyway, so the second entry merely repeats the pattern and goes.
  // The first is kept because it is one side of an agreement with a colleague.
  expect((await ler('leo')).diasAjustados).toEqual([trocada])
})

test('a presença lançada pelo DP acompanha a pessoa de uma lotação para outra', async () => {
  const [janeiro, maio] = ['01', '05'].map(mes => ({ inicio: `2026-${mes}-01`, fim: `2026-${mes}-10` }))
  const [velha] = await guardar(lotacao('davi', { registroExterno: [janeiro!] }))
  // The new lotação receives the presence periods of the old one, and registroExternoDe names the
  // lotação they came from.
  const { id } = await criarLotacao({ funcionarioId: 'davi', postoId: 'garagem', status: 'Ativo' }, [velha!])
  expect(await ler(id)).toMatchObject({ registroExterno: [janeiro], registroExternoDe: 'davi' })

  // A second period is added to the old lotação after the copy was made, so closing it has
  // something new to hand over.
  const asDuas = [...(await guardar({ ...velha!, registroExterno: [janeiro!, maio!] })), await ler(id)]
  // Without the third argument the closing is refused; with true it goes ahead and the period from
  // May reaches the new lotação too.
  await expect(encerrarLotacao(asDuas[0]!, asDuas)).rejects.toThrow(/^Não encerrei: /)
  await encerrarLotacao(asDuas[0]!, asDuas, true)
  expect([(await ler('davi')).status, (await ler(id)).registroExterno]).toEqual(['Inativo', [janeiro, maio]])

  // Three outcomes in turn: refused while the person has another active lotação, refused when the
  // posto is passed as null, and accepted with an existing posto. The reopening is stamped as an
  // undo.
  await expect(reabrirLotacao(velha!, asDuas)).rejects.toThrow('já tem outra lotação ativa')
  await expect(reabrirLotacao(velha!, [], null)).rejects.toThrow('não reabri: o posto foi desativado')
  await reabrirLotacao(velha!, [], POSTOS_DE_TESTE[0])
  expect(await ler('davi')).toMatchObject({ status: 'Ativo', alteracaoDaEscala: { desfazer: true } })
})

// The number says how many days ago the other lotação was created. With 30 both existed before the
// closing, so going back restores what there was; with -1 it dates from tomorrow, after the
// closing, and the person has moved on.
test.each([
  ['dividia a semana por dois postos', 'zoe', 30, '5x2', true],
  ['também trabalhava noutro por diária', 'nina', 30, 'Freelancer', true],
  ['entretanto foi para outro posto', 'yara', -1, '5x2', false],
])(
  'tirada de um posto por engano, só volta a ele quem já tinha os dois: a que %s',
  async (_, id, outraHa, tipoJornada, volta) => {
    // The two shifts, 08:00 to 12:00 and 13:00 to 17:00, do not overlap, so a clash of hours
    // cannot be what decides the result.
    const meioDia = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '12:00', intervaloMin: 0, criadoEm: ha(40) }
    const aTarde = { horaEntrada: '13:00', horaSaida: '17:00' }
    const outra = { ...meioDia, ...aTarde, tipoJornada, funcionarioId: id, postoId: 'garagem' }
    const [manha, tarde] = await guardar(
      lotacao(id, meioDia),
      lotacao(`${id}-tarde`, { ...outra, criadoEm: ha(outraHa) }),
    )
    const reaberta = async () => (await ler(id)).status === 'Ativo'
    await encerrarLotacao(manha!, [manha!, tarde!], true, hoje())
    // The catch lets through just the expected refusal: any other error fails the assertion inside
    // it. Whether the refusal was due in this row is settled by the next check.
    await reabrirLotacao(manha!, [manha!, tarde!]).catch(erro => expect(String(erro)).toContain('já tem outra lotação'))
    expect(await reaberta()).toBe(volta)

    // Puts the active lotação back and goes the other way, closing and undoing in a batch. Both
    // routes must give the same answer.
    await guardar(manha!)
    const pedido = { ids: new Set([id]), mudanca: { encerrar: true, ultimoDia: hoje() }, hoje: hoje() }
    const comOsDois = { ...pedido, cadastros: cadastrosDeTeste([manha!, tarde!]), mesAnteriorAberto: () => true }
    const { lote } = (await aplicarLote(comOsDois, planoDoLote(comOsDois), '')) as { lote: LoteDeEscala }
    const cadastros = cadastrosDeTeste([await ler(id), tarde!])
    await desfazerLote({ lote, cadastros, hoje: hoje() }, planoDeDesfazerLote(lote, cadastros, hoje()))
    expect(await reaberta()).toBe(volta)
  },
)

test('o servidor não deixa pôr um menor de idade à noite, mas deixa tirá-lo de lá', async () => {
  // Seventeen years to the day, 204 months back, so the person is a minor whenever the test runs.
  await servidor.banco.gravar(`${RAIZ}/funcionarios/teo`, { nome: 'Teo', dataNasc: somarMeses(hoje(), -17 * 12) })
  const deNoite = { horaEntrada: '19:00', horaSaida: '07:00' }
  const { id: _, ...deDia } = lotacao('teo')
  await expect(gravarLotacao(null, { ...deDia, ...deNoite })).rejects.toThrow('menor de 18 não trabalha entre')
  // The inner call creates a valid daytime lotação and returns its id; the refusal has to come
  // from the change to night hours, not from the creation.
  await expect(gravarLotacao(await gravarLotacao(null, deDia), deNoite)).rejects.toThrow(
    'menor de 18 não trabalha entre',
  )
  // The night shift is seeded directly, since the save would refuse it. Closing it must pass: if
  // the rule also applied to leaving, the minor would be stuck there.
  await guardar(lotacao('teo', deNoite))
  await gravarLotacao('teo', { status: 'Inativo' })
})

test('num posto do dia inteiro em 12x36 cada um faz 12 horas; a lotação antiga, de 24, ainda muda no resto', async () => {
  // Equal start and end mean the posto is covered round the clock. On 12x36 that splits into two
  // turns, 07:00 to 19:00 and 19:00 to 07:00, and the first is the one suggested.
  const linha = { funcao: 'Vigilante', quantidade: 4, escala: '12x36', horaInicio: '07:00', horaFim: '07:00' }
  const posto = { ...POSTOS_DE_TESTE[0]!, previstos: [{ ...linha, horario: '' }] }
  const deDia = { horaEntrada: '07:00', horaSaida: '19:00' }
  expect(jornadaDoPosto(posto)).toMatchObject({ tipoJornada: '12x36', ...deDia })
  expect(turnosDoPosto(posto, '12x36')).toEqual([deDia, { horaEntrada: '19:00', horaSaida: '07:00' }])

  const diaInteiro = { tipoJornada: '12x36', horaEntrada: '07:00', horaSaida: '07:00' }
  expect(faltaNoHorario(diaInteiro)).toBe('Na 12x36 o turno tem 12 horas: escolha 07:00–19:00 ou 19:00–07:00.')
  // The same 24 hours are right for 24x72, so the fault lies in the combination with 12x36 and not
  // in equal hours.
  expect(faltaNoHorario({ ...diaInteiro, tipoJornada: '24x72' })).toBeNull()
  await expect(criarLotacao({ funcionarioId: 'nina', postoId: 'p', ...diaInteiro }, [])).rejects.toThrow(
    'Na 12x36 o turno tem 12 horas',
  )
  // An older document with the 24-hour turn is seeded directly. An update that leaves the hours
  // alone must not be stopped by the rule for new ones.
  await guardar(lotacao('nina', diaInteiro))
  await updateItem('escalas', 'nina', { intervaloMin: 60 })
})

test('nem o DP inventa presença, passa a lotação a outra pessoa ou a carimba em nome de outro', async () => {
  await guardar(lotacao('eva'), lotacao('eva2', { funcionarioId: 'eva' }))
  const registroExterno = [{ inicio: '2026-01-01', fim: '2026-01-31' }]
  const doDp = 'Os dias de presença que o DP lançou'
  // In order: presence with no origin, presence that names the lotação itself as origin, a change
  // of person, and a stamp carrying the uid of another user.
  for (const [dados, porque] of [
    [{ registroExterno }, doDp],
    [{ registroExterno, registroExternoDe: 'eva' }, doDp],
    [{ funcionarioId: 'ana' }, 'Seu acesso não permite'],
    [{ alteracaoDaEscala: { porUid: servidor.uids.Admin } }, 'Seu acesso não permite'],
  ] as const)
    await expect(updateItem('escalas', 'eva', dados)).rejects.toThrow(porque)
  // Each of the two names the other as its origin, in a single batch. Judged by the state after
  // the batch they would vouch for one another, so the origin must already have held the periods
  // before.
  const umaDaOutra = Object.entries({ eva: 'eva2', eva2: 'eva' }).map(([id, registroExternoDe]) => ({
    name: 'escalas',
    id,
    atualizar: true,
    data: { registroExterno, registroExternoDe },
  }))
  await expect(gravarEmLote(umaDaOutra)).rejects.toThrow(doDp)
})

test('a jornada não se data num mês já pago, mas um lote de antes do fechamento ainda se desfaz', async () => {
  const mes = somarMeses(hoje(), -2).slice(0, 7)
  for (const id of ['gil', 'ivo'])
    await servidor.banco.gravar(`${RAIZ}/funcionarios/${id}`, { nome: id, empresaId: 'paga' })
  const [gil, ivo] = await guardar(lotacao('gil'), lotacao('ivo'))
  // This batch, dated the 10th of the month, is applied while the payroll is still open; the next
  // write closes it.
  const { lote } = (await pedir([ivo!], `${mes}-10`)()) as { lote: LoteDeEscala }
  await servidor.banco.gravar(`${RAIZ}/folhas_fechadas/${mes}__paga`, { competencia: mes, empresaId: 'paga' })

  const mudar = (aPartirDe: string) =>
    gravarLotacao('gil', { tipoJornada: '5x2' }, { troca: { atual: gil!, aPartirDe } })
  // The first day after the paid month is the earliest date accepted. If the paid month were
  // March, 31 March and 1 February are refused and 1 April passes; February is refused because a
  // change dated there would also run through March.
  const depoisDoMes = somarMeses(`${mes}-01`, 1)
  for (const dia of [somarDias(depoisDoMes, -1), somarMeses(`${mes}-01`, -1)])
    await expect(mudar(dia)).rejects.toThrow(MES_PAGO)
  await mudar(depoisDoMes)
  // Emptying the history would stretch the new 5x2 back over the paid month, so this indirect way
  // is refused as well.
  await expect(updateItem('escalas', 'gil', { jornadasAnteriores: [] })).rejects.toThrow(MES_PAGO)

  const cadastros = cadastrosDeTeste([await ler('ivo')])
  // The undo reaches into the paid month and is accepted all the same, because the batch came
  // before the closing and undoing it restores what was in force.
  const desfeito = await desfazerLote({ lote, cadastros, hoje: hoje() }, planoDeDesfazerLote(lote, cadastros, hoje()))
  expect(desfeito).toEqual({ resumo: '1 lotação voltou ao que era' })
})

test('transferidas em lote com data, continuam no posto de antes até a véspera; desfeito, não fica rastro', async () => {
  // The first day in the new posto is three days ago and the last in the old one four days ago, so
  // the two dates sit on either side of the change.
  const [desde, antes] = [somarDias(hoje(), -3), somarDias(hoje(), -4)]
  const escalas = await guardar(lotacao('olga'), lotacao('rute', { postoId: '' }))
  const { lote } = (await pedir(escalas, desde, { postoId: 'garagem' })()) as { lote: LoteDeEscala }
  const olga = await ler('olga')
  expect([antes, desde].map(dia => naData(olga, dia).postoId)).toEqual(['portaria', 'garagem'])
  // A batch dated before the transfer is accepted but leaves today's posto as it was, since the
  // later transfer still governs from its own date on.
  expect((await pedir([olga], antes, { postoId: 'portaria' })()).recusa).toBeUndefined()
  expect((await ler('olga')).postoId).toBe('garagem')

  // This copy was read before the second batch, and the undo still accepts it.
  const cadastros = cadastrosDeTeste([olga, await ler('rute')])
  const desfeito = await desfazerLote({ lote, cadastros, hoje: hoje() }, planoDeDesfazerLote(lote, cadastros, hoje()))
  expect(desfeito).toEqual({ resumo: '2 lotações voltaram ao que eram' })
  for (const [id, postoId] of Object.entries({ olga: 'portaria', rute: '' })) {
    const agora = await ler(id)
    // Besides the posto going back, no dated postoId entry may remain, or reading a past day would
    // still find the transfer.
    expect([agora.postoId, agora.anteriores?.filter(({ campo }) => campo === 'postoId') ?? []]).toEqual([postoId, []])
  }
})

test('quem deixa a reserva técnica por um posto não fica a dever duas jornadas, nem muda onde esteve antes', async () => {
  const jornada = { tipoJornada: '5x2', horaSaida: '15:00' }
  // An empty postoId means the technical reserve. It began 30 days ago, so there are past days
  // there that must stay as they were.
  const cadastros = cadastrosDeTeste(await guardar(lotacao('sara', { ...jornada, postoId: '', criadoEm: ha(30) })))
  const desde = somarDias(hoje(), -2)
  const nova = { ...jornada, funcionarioId: 'sara', postoId: 'garagem', horaEntrada: '07:00', noPostoDesde: desde }
  // A diária é por cima do emprego, que continua.
  expect(lotacaoNaReserva({ ...nova, tipoJornada: 'Freelancer' }, cadastros)).toBeUndefined()
  const membro = membroDaEquipe(nova, cadastros, hoje())
  // One created and none left out: the person is moved from the reserve instead of being refused
  // for already having a lotação.
  expect(await lotarEquipe([membro], cadastros, true)).toEqual({
    criadas: [{ funcionarioId: 'sara', nome: 'sara' }],
    deFora: [],
  })
  const filtros: Filtro[] = [['funcionarioId', '==', 'sara']]
  const lotacoes = await servidor.banco.buscar<Lotacao>(`${RAIZ}/escalas`, { filtros })
  // On the eve just the reserve counts, and from the start date just the new posto. If both
  // counted on one day, two working days would be owed for it.
  const ondeEstava = [somarDias(desde, -1), desde].map(dia =>
    lotacoes.filter(uma => lotacaoValiaEm(uma, dia)).map(({ postoId }) => postoId),
  )
  expect(ondeEstava).toEqual([[''], ['garagem']])
})

// The last column gives the posto yesterday and today. Only a lotação with a pattern and a past in
// the reserve keeps yesterday there; if it was created today or had no pattern, the posto fills in
// what was missing and applies backwards.
test.each<[string, Partial<Lotacao>, string[]]>([
  ['estava na reserva técnica não muda onde esteve antes', { criadoEm: ha(30) }, ['', 'garagem']],
  ['só hoje se cadastrou, sem o posto, já lá estava', { criadoEm: ha(0) }, ['garagem', 'garagem']],
  ['não tinha jornada também', { criadoEm: ha(30), tipoJornada: '' }, ['garagem', 'garagem']],
])('quem ganha um posto e %s', async (_, campos, postos) => {
  const desde = hoje()
  const nova = { postoId: 'garagem', postoNome: 'Garagem' }
  // Gives back an array of promises, one for each day, which is why the caller awaits it and then
  // passes it through Promise.all.
  const ondeEsteve = async (id: string) =>
    [somarDias(desde, -1), desde].map(async dia => {
      const lotacoes = [await ler(id)]
      return ['', 'garagem'].find(posto => lotadosNoDia(lotacoes, posto, dia).length)
    })
  // Three equal lotações, one for each way of giving a posto: the edit window, the employee record
  // and the batch. The ids carry values from the row so that rows do not share documents.
  const [naJanela, naFicha, emLote] = await guardar(
    ...['janela', 'ficha', 'lote'].map(id =>
      lotacao(`${id}-${postos[0]}-${campos.tipoJornada}`, { ...campos, postoId: '' }),
    ),
  )
  const cadastros = cadastrosDeTeste([naJanela!, naFicha!, emLote!])
  const form = { ...naJanela!, postoId: 'garagem', diasAjustados: [] }
  await salvarEdicao({ aberta: naJanela!, form, hoje: desde, cadastros })
  // The dated change is passed only if this really counts as moving from one posto to another;
  // otherwise the posto is saved plainly and applies to the earlier days too.
  const muda = passaAOutroPosto(naFicha!, 'garagem', desde)
  await gravarLotacao(naFicha!.id, nova, muda ? { troca: { atual: naFicha!, aPartirDe: desde } } : {})
  expect((await pedir([emLote!], desde, { postoId: 'garagem' })()).recusa).toBeUndefined()
  // The id is part of the comparison so that a failure tells which of the three ways went wrong.
  for (const { id } of [naJanela!, naFicha!, emLote!])
    expect([id, ...(await Promise.all(await ondeEsteve(id)))]).toEqual([id, ...postos])
})

test('ninguém muda de posto num mês já pago, mas muda hoje, ainda que a folha deste mês já tenha fechado', async () => {
  const [mes, passado] = [hoje().slice(0, 7), somarMeses(hoje(), -1).slice(0, 7)]
  // Era de outra empresa no mês passado: é a folha dela que conta.
  const empresasAnteriores = [{ transferenciaId: 't', empresaId: 'velha', ate: passado }]
  await servidor.banco.gravar(`${RAIZ}/funcionarios/vera`, { nome: 'Vera', empresaId: 'nova', empresasAnteriores })
  // Last month is closed for the former company and this month for the present one. Looking at the
  // present company alone would miss that last month is paid.
  for (const [competencia, empresaId] of [
    [passado, 'velha'],
    [mes, 'nova'],
  ])
    await servidor.banco.gravar(`${RAIZ}/folhas_fechadas/${competencia}__${empresaId}`, { competencia, empresaId })
  const [vera] = await guardar(lotacao('vera'))
  const mudar = (aPartirDe: string) =>
    gravarLotacao('vera', { postoId: 'garagem' }, { troca: { atual: vera!, aPartirDe } })
  await expect(mudar(`${passado}-20`)).rejects.toThrow(MES_PAGO)
  // Today is accepted even with this month's payroll closed: the block concerns earlier months.
  await mudar(hoje())
  // Os dias que passou na reserva técnica também já se pagaram.
  const anteriores = [{ campo: 'postoId', ate: `${passado}-09`, valor: 'portaria' }]
  // Here the person left the old posto on the 9th of last month and was in the reserve on the
  // 20th. Those days are paid as well, so a posto cannot be dated back into them.
  await guardar({ ...vera!, postoId: '', anteriores })
  await expect(mudar(`${passado}-20`)).rejects.toThrow(MES_PAGO)
})

test('o segundo posto conta desde o dia que se disser ao registrá-lo, nunca num mês já pago, nem outro depois', async () => {
  const [primeiro] = await guardar(lotacao('nilo', { horaSaida: '11:00' }))
  // Forty days back is before the first of this month on any date, so the stretch up to today
  // touches last month, the one closed below.
  const desde = somarDias(hoje(), -40)
  const criar = (noPostoDesde: string, resto: Partial<Lotacao> = {}) => {
    const { id: _, ...dados } = lotacao('nilo', { postoId: 'garagem', horaEntrada: '12:00', noPostoDesde, ...resto })
    return criarLotacao(dados, [primeiro!])
  }
  const fechado = `${RAIZ}/meses_fechados/${somarMeses(hoje(), -1).slice(0, 7)}`
  await servidor.banco.gravar(fechado, { competencia: fechado.slice(-7) })
  await expect(criar(desde)).rejects.toThrow(MES_PAGO)
  await servidor.banco.apagar(fechado)
  // The start date may be tomorrow at the latest, so two days ahead is refused; day-rate work is
  // refused a start date altogether.
  await expect(criar(somarDias(hoje(), 2))).rejects.toThrow('no máximo, amanhã')
  await expect(criar(desde, { tipoJornada: 'Freelancer' })).rejects.toThrow('só se diz ao registrar')

  const { id } = await criar(desde)
  // The lotação counts from the stated day and not from the moment it was written, and its pattern
  // holds from that day as well.
  expect(diaEmQueFoiCriada(await ler(id))).toBe(desde)
  expect(retratoDaJornada(jornadaNaData(await ler(id), desde))).toMatchObject({ horaEntrada: '12:00' })
  await expect(updateItem('escalas', id, { noPostoDesde: somarDias(desde, 5) })).rejects.toThrow(
    'só se diz ao registrar',
  )
  // The posto's movement record is written by a trigger, so it has to finish before the search;
  // its date must be the stated one too.
  await servidor.gatilhos.esperar()
  const movimentos = await servidor.banco.buscar<MovimentoDoPosto>(`${RAIZ}/postos_movimentos`, {
    filtros: [
      ['postoId', '==', 'garagem'],
      ['funcionarioId', '==', 'nilo'],
    ],
  })
  expect(movimentos).toMatchObject([{ tipo: 'acrescimo', desde }])
})

test.each([
  ['juca', 'antes'],
  ['lia', 'depois'],
])(
  '%s muda de posto, encerrando o antigo %s, e ninguém lhe vê falta nas folgas que já tirou',
  async (quem, encerra) => {
    // The old cycle works on day -2 and is off on day -1; the new one works on day -1 and is off
    // today. Read with the new base, yesterday would be a missed work day.
    const ontem = somarDias(hoje(), -1)
    const anteontem = somarDias(hoje(), -2)
    // By the old cycle day -4 is a work day, so this day off exists solely as an adjustment and
    // has to be carried along with the pattern.
    const trocado = { data: somarDias(hoje(), -4), trabalha: false }
    const [velha] = await guardar(lotacao(quem, { tipoJornada: '12x36', diaBase: anteontem, diasAjustados: [trocado] }))
    const encerrar = () => encerrarLotacao(velha!, [velha!])
    if (encerra === 'antes') await encerrar()
    const dados = { funcionarioId: quem, postoId: 'garagem', tipoJornada: '12x36', diaBase: ontem }
    const { id } = await criarLotacao({ ...dados, status: 'Ativo' }, [await ler(quem)])
    if (encerra === 'depois') await encerrar()

    const todas = [await ler(quem), await ler(id)]
    // Someone limited to the new posto sees the new lotação alone. The past must therefore be
    // readable from that document, without help from the old one.
    const soDaGaragem = { ...lerAtorAtual()!, permissoes: { postosPermitidos: ['garagem'] } }
    const aVista = soOAlcance(soDaGaragem)('escalas', todas)
    expect(aVista).toEqual([todas[1]])
    for (const lotacoes of [todas, aVista]) {
      const noPeriodo = lotacaoNoPeriodo(lotacoes, { id: quem }, { de: trocado.data, ate: hoje() })!
      // Day -4 is off by adjustment, day -2 worked, day -1 off by the old cycle and today off by
      // the new one.
      const folgas = [trocado.data, anteontem, ontem, hoje()].map(dia => folgaNaData(noPeriodo, dia))
      expect(folgas).toEqual([true, false, true, true])
    }
  },
)

// The old lotação ends 20 days ago. An admission 90 days ago covers it, so its pattern runs to
// yesterday; one 10 days ago comes after it, so the pattern stops at its last day. Day-rate work
// leaves no pattern to carry.
test.each([
  ['ravi, no mesmo contrato, leva a jornada do posto que deixou até à véspera do novo', 90, '12x36', [1]],
  ['gael, readmitido, só a leva até ao último dia nele', 10, '12x36', [20]],
  ['rute, que então trabalhava por diária, não a leva', 10, 'Freelancer', undefined],
])('%s', async (quem, admitidoHa, tipoJornada, levadasAte) => {
  const [id = ''] = quem.split(',')
  const [velha] = await guardar(lotacao(id, { tipoJornada, diaBase: '2026-01-01', criadoEm: ha(90) }))
  await encerrarLotacao(velha!, [velha!], true, somarDias(hoje(), -20))
  const cadastros = cadastrosDeTeste([await ler(id)], { [id]: { admissao: somarDias(hoje(), -admitidoHa) } })
  const nova = { funcionarioId: id, postoId: 'garagem', tipoJornada: '5x2', horaEntrada: '08:00' }
  const { jornadasAnteriores } = await ler((await lotar(nova, cadastros, true)).id)
  // Without expected days this stays undefined, which requires the field to be absent and not
  // merely an empty list.
  const esperadas = levadasAte?.map(dias => ({ tipoJornada, ate: somarDias(hoje(), -dias) }))
  expect(jornadasAnteriores?.map(({ tipoJornada, ate }) => ({ tipoJornada, ate }))).toEqual(esperadas)
})

// The closing day is read from the change stamp, so a plain correction, which also writes to the
// document, must not push that day forward to today.
test('corrigir uma lotação encerrada não a faz valer até hoje; reaberta e encerrada de novo, vale o dia novo', async () => {
  const alteracaoDaEscala = { porUid: 'u', porNome: 'RH', em: '2026-01-10T15:00:00.000Z' }
  const [aberta] = await guardar(lotacao('nina', { status: 'Inativo', alteracaoDaEscala }))
  const form = { ...aberta!, diasAjustados: [] }
  await salvarEdicao({ aberta: aberta!, form, hoje: hoje(), cadastros: cadastrosDeTeste([aberta!]) })
  expect(diaEmQueFoiEncerrada(await ler('nina'))).toBe('2026-01-10')
  await reabrirLotacao(aberta!, [])
  await encerrarLotacao(aberta!, [])
  // Reopening ends the first closing, so the second one counts from today and does not inherit the
  // old date.
  expect(diaEmQueFoiEncerrada(await ler('nina'))).toBe(hoje())
})

test('tirada do posto dias depois de sair dele, sozinha ou em lote, não lhe ficam faltas; desfeito o lote, os dias voltam', async () => {
  const [ha5, ha4] = [5, 4].map(dias => somarDias(hoje(), -dias))
  const [iris, otto] = await guardar(...['iris', 'otto'].map(id => lotacao(id, { criadoEm: ha(30) })))
  await encerrarLotacao(iris!, [iris!], true, ha5)
  // The undefined date makes pedir use today, while ultimoDia says when the person really left.
  const { lote } = (await pedir([otto!], undefined, { encerrar: true, ultimoDia: ha5 })()) as { lote: LoteDeEscala }
  const encerradas = [await ler('iris'), await ler('otto')]
  const noPosto = (dia: string) => encerradas.flatMap(uma => lotadosNoDia([uma], uma.postoId, dia)).length
  // The last day still counts as worked in the posto, for the single closing and for the batch
  // alike; from the next day on nobody is there.
  expect([ha5!, ha4!, hoje()].map(noPosto)).toEqual([2, 0, 0])
  const cadastros = cadastrosDeTeste(encerradas)
  await desfazerLote({ lote, cadastros, hoje: hoje() }, planoDeDesfazerLote(lote, cadastros, hoje()))
  const reaberta = await ler('otto')
  // No closed interval may be left behind, or the days between the last day and the undo would
  // stay empty.
  expect([reaberta.status, reaberta.encerradaEntre]).toEqual(['Ativo', undefined])
})

test('tirada em lote de um posto a que não chegou a ir, os dias de antes ficam no que tinha, ainda que já pagos; desfeito, volta aos dois', async () => {
  const dia = (dias: number) => somarDias(hoje(), -dias)
  // The person was in the first posto until day -45 and in the present one since, but the last day
  // given is -50: before the move, which then never took place.
  const noutro = { campo: 'postoId', ate: dia(45), valor: 'portaria' }
  const [lara] = await guardar(lotacao('lara', { postoId: 'garagem', criadoEm: ha(90), anteriores: [noutro] }))
  await servidor.banco.gravar(`${RAIZ}/funcionarios/lara`, { nome: 'Lara', empresaId: 'lara' })
  // Closes the payroll of the month that contains day -40, a stretch the closing is about to
  // empty.
  const competencia = dia(40).slice(0, 7)
  await servidor.banco.gravar(`${RAIZ}/folhas_fechadas/${competencia}__lara`, { competencia, empresaId: 'lara' })
  const onde = async () => {
    const escalas = [await ler('lara')]
    const em = (quando: Dia) => ['portaria', 'garagem'].filter(posto => lotadosNoDia(escalas, posto, quando).length)
    // Draws the five days as one line of text, with a dash where the person is in no posto.
    return [80, 50, 46, 44, 0].flatMap(dias => em(dia(dias)).join() || '—').join(' ')
  }
  const antes = await onde()
  const { lote } = (await pedir([lara!], undefined, { encerrar: true, ultimoDia: dia(50) })()) as { lote: LoteDeEscala }
  // Day -50 is the last one kept, so day -46 goes from the first posto to a dash even though it
  // came before the move, and both days in the second posto become dashes.
  expect([antes, await onde()]).toEqual(['portaria portaria portaria garagem garagem', 'portaria portaria — — —'])
  expect(lote.itens.map(({ depois }) => pedemOutraPublicacao(depois))).toEqual([false])
  const cadastros = cadastrosDeTeste([await ler('lara')])
  await desfazerLote({ lote, cadastros, hoje: hoje() }, planoDeDesfazerLote(lote, cadastros, hoje()))
  expect(await onde()).toBe(antes)
})

test('a lotação reaberta não toma para si os dias em que esteve encerrada, e a pessoa em nenhuma', async () => {
  const alteracaoDaEscala = { porUid: 'u', porNome: 'RH', em: '2026-01-10T15:00:00.000Z' }
  const [lia] = await guardar(lotacao('lia', { status: 'Inativo', alteracaoDaEscala }))
  await reabrirLotacao(lia!, [lia!])
  // The gap runs from the closing day to yesterday, so the reopened lotação counts again from
  // today and claims nothing in between.
  expect((await ler('lia')).encerradaEntre).toEqual([{ de: '2026-01-10', ate: somarDias(hoje(), -1) }])
})

test('desfeito o lote ou a repetição de uma lotação que entretanto se encerrou, ela continua a acabar no mesmo dia', async () => {
  const alteracaoDaEscala = { porUid: 'u', porNome: 'RH', em: `${somarDias(hoje(), -9)}T15:00:00.000Z` }
  const folga = { data: somarDias(hoje(), 3), trabalha: false, serie: 's' }
  const [abel] = await guardar(lotacao('abel', { diasAjustados: [folga] }))
  const { lote } = (await pedir([abel!])()) as { lote: LoteDeEscala }
  // Closed nine days ago, after the batch. Both undos below write to this document and must not
  // make it look closed today.
  await servidor.banco.atualizar(`${RAIZ}/escalas/abel`, { status: 'Inativo', alteracaoDaEscala })
  await desfazerRepeticao('abel', 's', hoje())
  const cadastros = cadastrosDeTeste([await ler('abel')])
  expect(cadastros.escalas.map(diaEmQueFoiEncerrada)).toEqual([somarDias(hoje(), -9)])
  const desfeito = await desfazerLote({ lote, cadastros, hoje: hoje() }, planoDeDesfazerLote(lote, cadastros, hoje()))
  expect(desfeito).toEqual({ resumo: '1 lotação voltou ao que era' })
  expect(diaEmQueFoiEncerrada(await ler('abel'))).toBe(somarDias(hoje(), -9))
})

test('reaberta, a lotação antiga deixa os dias de outro posto como foram, ainda que de um mês já pago', async () => {
  // Hides the outer ha inside this test: this one gives a plain date, not an instant.
  const ha = (dias: number) => somarDias(hoje(), -dias)
  const encerrada = (dia: string) => ({
    status: 'Inativo' as const,
    alteracaoDaEscala: { porUid: 'u', porNome: 'RH', em: `${dia}T15:00:00.000Z` },
  })
  const plantao = { funcionarioId: 'rosa', tipoJornada: '12x36' }
  const trocado = { data: ha(40), trabalha: true }
  // The first cycle starts at day -100 and the second at day -79. The distance is odd, so their
  // work days are opposite and it is clear which one governs a given day.
  const [antiga, outra] = await guardar(
    lotacao('rosa', { ...plantao, diaBase: ha(100), ...encerrada(ha(80)) }),
    lotacao('rosa2', { ...plantao, diaBase: ha(79), diasAjustados: [trocado], ...encerrada(ha(5)) }),
  )
  await servidor.banco.gravar(`${RAIZ}/funcionarios/rosa`, { nome: 'Rosa', empresaId: 'rosa' })
  const competencia = ha(40).slice(0, 7)
  await servidor.banco.gravar(`${RAIZ}/folhas_fechadas/${competencia}__rosa`, { competencia, empresaId: 'rosa' })
  await reabrirLotacao(antiga!, [antiga!, outra!])
  const reaberta = await ler('rosa')
  const folgas = [100, 81, 79, 41, 40, 39, 0].map(dias => folgaNaData(reaberta, ha(dias)))
  // Day -81 is 19 days into the old cycle, hence off. Days -79, -41 and -39 are even steps of the
  // other cycle, hence worked, though off by the old one. Day -40 is worked through its
  // adjustment, and today is 100 days into the old cycle, hence worked.
  expect(folgas).toEqual([false, true, false, false, false, false, false])
  expect(reaberta.encerradaEntre).toEqual([{ de: ha(80), ate: ha(1) }])
})

test('desfazer as folgas repetidas não chama de volta quem foi cobrir outro posto num desses dias', async () => {
  const folga = { data: somarDias(hoje(), 3), trabalha: false, serie: 's' }
  // The weekly day off is today's weekday, which day +3 cannot share. Removing the repeated day
  // off would thus make it a work day.
  await guardar(lotacao('gil', { diasFolga: [diaDaSemana(hoje())], diasAjustados: [folga] }))
  const { funcionarioId } = await ler('gil')
  const turno = { funcionarioId, postoId: 'outro', data: folga.data, horario: '08:00–18:00', origem: 'avulso' }
  await servidor.banco.gravar(`${RAIZ}/turnos/t`, turno)
  const desfazer = () => desfazerRepeticao('gil', 's', hoje())
  // The person has a one-off shift in another posto during those hours, so undoing would call them
  // to two places at once. Once that shift is gone the same undo passes.
  await expect(desfazer()).rejects.toThrow('já está escalada em outro posto no horário dela')
  await servidor.banco.apagar(`${RAIZ}/turnos/t`)
  expect(await desfazer()).toBe(true)
  expect((await ler('gil')).diasAjustados).toEqual([])
})

// The same shift elsewhere is no obstacle in two cases: a reassignment stands in for the person's
// own shift, and someone in the reserve has no posto to be missed from.
test.each([
  ['remanejada', 'hugo', {}, { remanejoId: 'r' }],
  ['na reserva técnica', 'iara', { postoId: '' }, { origem: 'avulso' }],
])('quem está %s trabalha noutro posto, e a folga repetida desse dia desfaz-se', async (_, id, campos, turno) => {
  const folga = { data: somarDias(hoje(), 3), trabalha: false, serie: 's' }
  await guardar(lotacao(id, { ...campos, diasFolga: [diaDaSemana(hoje())], diasAjustados: [folga] }))
  const noOutro = { funcionarioId: id, postoId: 'outro', data: folga.data, horario: '08:00–18:00', ...turno }
  await servidor.banco.gravar(`${RAIZ}/turnos/${id}`, noOutro)
  await desfazerRepeticao(id, 's', hoje())
  expect((await ler(id)).diasAjustados).toEqual([])
})

test('quem só vê um posto ouve que a pessoa pode estar noutro, e não que lhe falta uma permissão', async () => {
  const folga = { data: somarDias(hoje(), 3), trabalha: false, serie: 's' }
  const [joel] = await guardar(lotacao('joel', { diasFolga: [diaDaSemana(hoje())], diasAjustados: [folga] }))
  const turno = { funcionarioId: 'joel', postoId: 'outro', data: folga.data, horario: '08:00–18:00', origem: 'avulso' }
  await servidor.banco.gravar(`${RAIZ}/turnos/joel`, turno)
  const ator = lerAtorAtual()!
  const permissoes = { postosPermitidos: [joel!.postoId] }
  // The limit is written both to the stored user and to the local actor, so the server and the
  // client agree on what this person can see.
  await servidor.banco.atualizar(`${RAIZ}/usuarios/${ator.uid}`, { permissoes })
  ligarAtor({ ...ator, permissoes: { ...ator.permissoes, ...permissoes } } as typeof ator)
  const form = { ...joel!, diasAjustados: [] }
  const salvar = () => salvarEdicao({ aberta: joel!, form, hoje: hoje(), cadastros: cadastrosDeTeste([joel!]) })
  // The conflict is in a posto outside the actor's reach. Saving the form and undoing the series
  // must both explain that, instead of passing on a refusal of access.
  for (const tentar of [salvar, () => desfazerRepeticao('joel', 's', hoje())])
    await expect(tentar()).rejects.toThrow('num posto que você não vê')
})
