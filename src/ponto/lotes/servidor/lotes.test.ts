/*
 * Runs the batches end to end against a test server: data is placed directly in the database, a
 * role logs in, the client functions are called, and the database is read back. The tests share
 * one server and one organisation, and keep apart by using different people, each in a company
 * with their own id. Whatever a test changes on the shared user or on the page's actor has to be
 * put back. Where triggers matter, the test waits for them before reading on.
 */
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test, vi } from 'vitest'
import { updateItem } from '@/data/gravacao/itens'
import type { Andamento } from '@/data/trabalho/emFatias'
import { presencaDoTurno } from '@/escalas/agenda/turno'
import type { Extra, Lotacao, Turno } from '@/escalas/tipos'
import { ligarAmbiente } from '@/sessao/ambiente'
import { ligarAtor } from '@/sessao/atual'
import { montarAtor } from '@/sessao/permissoes/ator'
import type { Ponto, TipoDeBatida } from '../../tipos'
import { desfazerLoteDePonto, gravarBatidasImportadas, gravarLoteExterno } from '../gravarLote'
import { conferirImportacao, type PreviaDaImportacao } from '../importar/conferirImportacao'
import { lerPlanilhaDeBatidas } from '../importar/planilhaDeBatidas'
import { gravarPresenca, type PessoaEscolhida } from '../presenca/gravarPresenca'
import type { LoteDePonto } from '../tipos'

// Cada pedido só chega a uma pessoa.
vi.mock('./comum', async original => ({ ...(await original<object>()), PRAZO_DO_PEDIDO_MS: 0 }))

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
ligarAmbiente(AMBIENTE_DE_TESTE)

const RECUSADO = { code: 'permission-denied' }
/**
 * The period crosses the end of a month, so closing May affects one part of a batch and leaves the
 * June part free.
 */
const LOTE = { inicio: '2025-05-26', fim: '2025-06-06', motivo: 'relógio antigo', filtro: '', previstos: 4 }
/**
 * Writes to the database without going through the client, and merges: a later call with one field
 * changes that field and keeps the rest.
 */
const gravar = (caminho: string, dados: object) => banco.mesclar(`${RAIZ}/${caminho}`, dados)
const dela = <T>(colecao: string, id: string) =>
  banco.buscar<T>(`${RAIZ}/${colecao}`, { filtros: [['funcionarioId', '==', id]] })
/**
 * One item per schedule of the person, and undefined for a schedule that never received a period.
 */
const periodos = async (id: string) => (await dela<Lotacao>('escalas', id)).map(l => l.registroExterno)
/**
 * With reabertaEm at null the month is closed; any text there reopens it.
 */
const fecharMaio = (empresaId: string, reabertaEm: string | null = null) =>
  gravar(`meses_fechados/2025-05_${empresaId}`, { competencia: '2025-05', empresaId, reabertaEm })

/**
 * The company takes the person's own id unless ficha says otherwise, so closing a month reaches
 * that person alone. The schedule also takes that id, which darPresenca counts on.
 */
async function admitir(id: string, ficha: object = {}) {
  await gravar(`funcionarios/${id}`, { nome: id, status: 'Ativo', empresaId: id, ...ficha })
  await gravar(`escalas/${id}`, { funcionarioId: id, postoId: 'p', status: 'Ativo', tipoJornada: '5x2' })
}
const darPresenca = (id: string, mudanca: object = {}) =>
  gravarLoteExterno({ ...LOTE, pessoas: [{ funcionarioId: id, nome: id, dias: 4, escalaIds: [id] }], ...mudanca })
/**
 * Hours are written in UTC, three ahead of the local time of the schedules: "05-27T11" is 08:00 on
 * 27 May. The optional third item sets the flag of that name. No jaImportadas is given, so these
 * imports are not held back by what other batches brought.
 */
const importar = (funcionarioId: string, ...batidas: [string, TipoDeBatida, ('acerta' | 'segunda')?][]) =>
  gravarBatidasImportadas({
    ...LOTE,
    pessoas: [{ funcionarioId, nome: '', dias: 1, batidas: batidas.length }],
    arquivo: { nome: 'a.txt', tamanho: 1, sha256: 'a'.repeat(64), origem: 'afd' },
    batidas: batidas.map(([hora, tipo, como]) => ({
      funcionarioId,
      tipo,
      data: `2025-${hora}:00:00.000Z`,
      ...(como && { [como]: true }),
    })),
  })

/** Para o que também lê como a página. */
async function abrirAPaginaDoRH() {
  await entrarNoTeste(servidor, 'RH')
  const perfil = { uid: servidor.uids.RH, nome: 'Marta', role: 'RH', ativo: true } as const
  const conta = { uid: perfil.uid, email: '', tipo: 'pessoa', daEquipe: false, funcionarioId: null } as const
  ligarAtor(montarAtor({ conta, orgId: AMBIENTE_DE_TESTE, perfil, grupos: [] }))
  // The actor is shared by the whole module, and would otherwise remain connected in the tests
  // that follow.
  onTestFinished(() => ligarAtor(null))
}

test('cada batida do arquivo fica no posto em que a pessoa estava a essa hora', async () => {
  await entrarNoTeste(servidor, 'RH')
  await admitir('rute')
  await gravar('postos/tarde', { nome: 'Tarde', clienteId: 'cliente' })
  await gravar('escalas/rute', { horaEntrada: '08:00', horaSaida: '12:00' })
  await gravar('escalas/rute-tarde', {
    funcionarioId: 'rute',
    postoId: 'tarde',
    status: 'Ativo',
    tipoJornada: '5x2',
    horaEntrada: '13:00',
    horaSaida: '17:00',
  })
  // In local time these are 08:00 to 12:00, the hours of the first post, and 13:00 to 17:00, those
  // of the second.
  await importar('rute', ['05-27T11', 'Entrada'], ['05-27T15', 'Saída'], ['05-27T16', 'Entrada'], ['05-27T20', 'Saída'])
  const batidas = (await dela<Ponto>('pontos', 'rute')).sort((a, b) => (a.data < b.data ? -1 : 1))
  // The first post has no client recorded, which leaves null beside its id.
  expect(batidas.map(({ postoId, clienteId }) => [postoId, clienteId])).toEqual([
    ['p', null],
    ['p', null],
    ['tarde', 'cliente'],
    ['tarde', 'cliente'],
  ])
})

test('desfazer tira a presença também das cópias, e deixa o mês fechado até ele ser reaberto', async () => {
  await entrarNoTeste(servidor, 'RH')
  await admitir('ana')
  const { loteId } = await darPresenca('ana')
  const outro = { inicio: '2025-01-02', fim: '2025-01-03', loteId: 'outro' }
  // A second schedule of the same person, holding a period of another batch next to a copy of this
  // one. It has no status, so undoing must find it without relying on the schedule being active.
  await gravar('escalas/ana2', { funcionarioId: 'ana', registroExterno: [outro, ...(await periodos('ana'))[0]!] })
  await fecharMaio('ana')

  expect((await desfazerLoteDePonto(loteId, 'engano')).avisos).toEqual([
    expect.stringContaining('ana: a folha de 05/2025'),
  ])
  // Undoing cuts the period instead of removing it: 26 May to 6 June keeps the days up to 31 May,
  // the month that is closed.
  const maio = { inicio: '2025-05-26', fim: '2025-05-31', loteId }
  expect(await periodos('ana')).toEqual([[maio], [outro, maio]])
  await expect(darPresenca('ana')).rejects.toThrow('A folha de 05/2025 está fechada')
  await expect(importar('ana', ['05-27T11', 'Entrada'])).rejects.toThrow('fechada')

  // With the month open again, a second undo takes the remaining days and leaves the other batch's
  // period in place.
  await fecharMaio('ana', 'ontem')
  expect(await desfazerLoteDePonto(loteId, 'reaberta')).toEqual({ avisos: [] })
  expect(await periodos('ana')).toEqual([[], [outro]])
})

test('quem se transferiu depois espera a folha da empresa que então a pagou', async () => {
  await entrarNoTeste(servidor, 'RH')
  // Until December 2025 this person belonged to another company, so that company's closed months
  // decide for May.
  await admitir('fabi', { empresasAnteriores: [{ ate: '2025-12', ultimoDia: '2025-12-31', empresaId: 'antiga' }] })
  // Closing the present company's May does not stop the batch; closing the former one's, further
  // down, does.
  await fecharMaio('fabi')
  const { loteId } = await darPresenca('fabi')
  await fecharMaio('antiga')
  await expect(darPresenca('fabi')).rejects.toThrow('A folha de 05/2025 está fechada')
  expect((await desfazerLoteDePonto(loteId, 'engano')).avisos).toHaveLength(1)
})

test('a importação não repete nada, e desfeita deixa a batida corrigida e a noite já paga', async () => {
  await entrarNoTeste(servidor, 'RH')
  await admitir('bia')
  // Falls in the same minute as the last entry of the file, 37 seconds in. That entry must not be
  // added beside it, which is why four of the five are written.
  await gravar('pontos/do-relogio', { funcionarioId: 'bia', data: '2025-06-04T11:00:37.000Z', metodo: 'facial' })
  const arquivo: [string, TipoDeBatida][] = [
    ['06-01T01', 'Entrada'],
    ['06-01T09', 'Saída'],
    ['06-03T11', 'Entrada'],
    ['06-03T20', 'Saída'],
    ['06-04T11', 'Entrada'],
  ]
  const { loteId, gravados } = await importar('bia', ...arquivo)
  expect(gravados).toBe(4)
  const saida = (await dela<Ponto>('pontos', 'bia')).find(({ data }) => data.includes('06-03T20'))!
  // Imitates a correction by hand: the hour changes and the link to the batch goes, but the
  // document keeps its id, and by that id the repeated import still recognises it.
  await gravar(`pontos/${saida.id}`, { data: '2025-06-03T21:00:00.000Z', metodo: 'manual', loteImportacaoId: null })
  expect((await importar('bia', ...arquivo)).gravados).toBe(0)

  // A record that lists its own id has not been merged into another, so importing goes on; the
  // next record, which lists this one, does stop it.
  await gravar('funcionarios/bia', { juntouFichas: ['bia'] })
  expect((await importar('bia', ...arquivo)).gravados).toBe(0)
  await gravar('funcionarios/outra-bia', { juntouFichas: ['bia'] })
  await expect(importar('bia', ['06-05T11', 'Entrada'])).rejects.toThrow('juntou-se a outra')

  await fecharMaio('bia')
  await desfazerLoteDePonto(loteId, 'engano')
  const horas = (await dela<Ponto>('pontos', 'bia')).map(({ data }) => data.slice(5, 13))
  // What remains is the night of closed May, the exit corrected to 21:00 UTC and the punch from
  // the clock. Of the imported ones, just the entry of 3 June goes.
  expect(horas.sort()).toEqual(['06-01T01', '06-01T09', '06-03T21', '06-04T11'])
})

test('o arquivo que se conferiu antes de um colega importar outro não entra ao lado dele, e conferido de novo entra', async () => {
  await abrirAPaginaDoRH()
  await admitir('edu')
  // The sheet gives local hours: the exit at 19:00 on 3 June would be 22:00 UTC, unlike the 20:00
  // UTC the colleague imports for that day.
  const linhas = ['Data;CPF;Entrada;Saída', '03/06/2025;111;08:00;19:00', '04/06/2025;111;08:00;17:00']
  const lido = lerPlanilhaDeBatidas(linhas.map(linha => linha.split(';')))
  const cadastro = { funcionarios: [{ id: 'edu', nome: 'edu', cpf: '111', empresaId: 'edu' }], escalas: [] }
  const conferir = () => conferirImportacao(lido, cadastro, { de: LOTE.inicio, ate: LOTE.fim })
  const arquivo = { nome: 'a.csv', tamanho: 1, sha256: 'a'.repeat(64), origem: 'planilha' as const }
  const gravarConferido = ({ pessoas, batidas }: PreviaDaImportacao) =>
    gravarBatidasImportadas({ ...LOTE, pessoas, arquivo, batidas })

  // Checked while nothing had been imported, so the two punches that arrive next exceed what this
  // check saw.
  const deManha = await conferir()
  await importar('edu', ['06-03T11', 'Entrada'], ['06-03T20', 'Saída'])
  await expect(gravarConferido(deManha)).rejects.toThrow('Confira de novo')
  const agora = await conferir()
  // The new check reports 3 June as having other hours and keeps the two punches of 4 June.
  expect(agora.pessoas).toMatchObject([{ comOutrasHoras: ['2025-06-03'], batidas: 2 }])
  expect((await gravarConferido(agora)).gravados).toBe(2)
  expect((await dela<Ponto>('pontos', 'edu')).map(({ data }) => data.slice(5, 13)).sort()).toEqual([
    '06-03T11',
    '06-03T20',
    '06-04T11',
    '06-04T20',
  ])
})

test('a saída e a entrada do mesmo minuto gravam-se as duas, também no último dia, e voltam depois de desfeitas', async () => {
  await entrarNoTeste(servidor, 'RH')
  await admitir('lia')
  const noite: Parameters<typeof importar>[1][] = [
    ['06-06T22', 'Entrada'],
    ['06-07T10', 'Saída'],
  ]
  // O turno que começa às 07:00 já é do mês seguinte, e de outra planilha.
  await gravar('pontos/seguinte', { funcionarioId: 'lia', tipo: 'Entrada', data: '2025-06-07T10:00:00.000Z' })
  // Marks the exit as the second punch of that minute, which gives it an id apart from the
  // entry's. The exit is dated 7 June, but belongs to the night of 6 June and so to the period.
  noite[1]!.push('segunda')
  const { loteId, gravados } = await importar('lia', ...noite)
  expect([gravados, (await importar('lia', ...noite)).gravados]).toEqual([2, 0])
  await desfazerLoteDePonto(loteId, 'engano')
  // The entry that was there before the batch is all that is left.
  expect(await dela('pontos', 'lia')).toHaveLength(1)
  // Undoing frees the ids, so the same file can be imported again in full.
  expect((await importar('lia', ...noite)).gravados).toBe(2)
  expect((await dela<Ponto>('pontos', 'lia')).some(batida => 'segunda' in batida)).toBe(false)
})

test('quem não aparecera, pelas batidas importadas apareceu; desfeito o lote, volta a não ter aparecido', async () => {
  await entrarNoTeste(servidor, 'RH')
  await admitir('noa')
  const turno = { funcionarioId: 'noa', postoId: 'p', horario: '07:00–17:00', estado: 'publicado' }
  // Para o da madrugada do primeiro dia do arquivo, tinha entrado na véspera, e o celular só o disse depois.
  const madrugada = { ...turno, data: LOTE.inicio, horario: '01:00–09:00' }
  await gravar(`turnos/noa-${LOTE.inicio}`, { ...madrugada, semComparecimento: { em: `${LOTE.inicio}T05:00:00.000Z` } })
  // 23:30 of the day before in local time, for a shift that starts at 01:00. The import rechecks
  // this shift too, and has to see a punch from before its own period.
  await gravar('pontos/noa', { funcionarioId: 'noa', tipo: 'Entrada', data: `${LOTE.inicio}T02:30:00.000Z` })
  // The triggers must finish with this punch first, so that the state compared later comes from
  // the import and not from them.
  await servidor.gatilhos.esperar()
  const dias = ['2025-06-02', '2025-06-03', '2025-06-04']
  for (const data of dias)
    await gravar(`turnos/noa-${data}`, { ...turno, data, semComparecimento: { em: `${data}T11:00:00.000Z` } })
  const presencas = async () =>
    Promise.all([LOTE.inicio, ...dias].map(dia => banco.ler<Turno>(`${RAIZ}/turnos/noa-${dia}`).then(presencaDoTurno)))
  const { loteId } = await importar(
    'noa',
    ['06-02T10', 'Entrada'],
    ['06-02T20', 'Saída'],
    ['06-03T13', 'Entrada'],
    ['06-03T20', 'Saída'],
  )
  // An entry at 10:00 UTC is 07:00, on time; one at 13:00 UTC is 10:00, three hours late; the last
  // day has no punch.
  expect(await presencas()).toEqual([null, null, 'chegou-atrasado', 'nao-apareceu'])
  await desfazerLoteDePonto(loteId, 'engano')
  // The first shift stays as it was, because the punch that settles it did not come from the
  // batch.
  expect(await presencas()).toEqual([null, 'nao-apareceu', 'nao-apareceu', 'nao-apareceu'])
})

test('a jornada de um dia já batido aqui, ou de antes da admissão, não entra nem por quem fala direto com o servidor', async () => {
  await entrarNoTeste(servidor, 'RH')
  await admitir('ivo', { admissao: '2025-06-02' })
  // Five past the hour, so these times differ from the file's: it is the day already worked, not a
  // repeated time, that keeps the file's punches out.
  const facial = (dia: string, tipo: TipoDeBatida) =>
    gravar(`pontos/ivo-${dia}`, { funcionarioId: 'ivo', tipo, data: `2025-06-${dia}:05:00.000Z`, metodo: 'facial' })
  await facial('03T22', 'Entrada')
  await facial('04T09', 'Saída')
  const { gravados } = await importar(
    'ivo',
    ['05-30T11', 'Entrada'],
    ['05-30T20', 'Saída'],
    ['06-03T22', 'Entrada'],
    ['06-04T08', 'Saída'],
    ['06-04T22', 'Entrada'],
    ['06-05T09', 'Saída'],
  )
  // Of the six, the pair of 30 May comes before admission, and the next pair belongs to the shift
  // of 3 June, already punched. The night of 4 June enters, even though an exit of the previous
  // shift is stored on that date.
  expect(gravados).toBe(2)
  const importadas = (await dela<Ponto>('pontos', 'ivo')).filter(({ metodo }) => metodo === 'importado')
  expect(importadas.map(({ data }) => data.slice(5, 13)).sort()).toEqual(['06-04T22', '06-05T09'])
})

test('o arquivo com o resto da jornada acerta o tipo da que já estava, e desfeito a deixa como era', async () => {
  await entrarNoTeste(servidor, 'RH')
  await admitir('gil')
  const tipos = async () => (await dela<Ponto>('pontos', 'gil')).map(({ tipo }) => tipo).sort()
  await importar('gil', ['06-03T11', 'Entrada'], ['06-03T15', 'Saída'])
  // The exit at 15:00 UTC is already stored; with the rest of the day known, it turns out to be
  // the exit for lunch.
  const resto: Parameters<typeof importar>[1][] = [
    ['06-03T16', 'Retorno Almoço'],
    ['06-03T20', 'Saída'],
    ['06-03T15', 'Saída Almoço', 'acerta'],
  ]
  const { loteId, gravados } = await importar('gil', ...resto)
  // The correction changes a punch of the earlier batch, so it is not counted among the two
  // recorded.
  expect([gravados, await tipos()]).toEqual([2, ['Entrada', 'Retorno Almoço', 'Saída', 'Saída Almoço']])
  await desfazerLoteDePonto(loteId, 'engano')
  expect(await tipos()).toEqual(['Entrada', 'Saída'])

  // O DP já apagou as que o lote trouxe: a que ele acertou ainda volta ao que era.
  const denovo = await importar('gil', ...resto)
  // The corrected punch carries the first batch's id and therefore survives this deletion.
  for (const { id, loteImportacaoId } of await dela<Ponto>('pontos', 'gil'))
    if (loteImportacaoId === denovo.loteId) await banco.apagar(`${RAIZ}/pontos/${id}`)
  await desfazerLoteDePonto(denovo.loteId, 'engano')
  expect(await tipos()).toEqual(['Entrada', 'Saída'])
})

test('um arquivo grande desfaz-se em vários pedidos, revê a diária de quem já não se sabe se veio, e o que parou segue de onde ia', async () => {
  await entrarNoTeste(servidor, 'RH')
  const pessoas = ['h1', 'h2', 'h3']
  for (const id of pessoas) await admitir(id, { vinculo: 'Freelancer' })
  const horas = [11, 15, 16, 20]
  const { loteId } = await gravarBatidasImportadas({
    ...LOTE,
    pessoas: pessoas.map(funcionarioId => ({ funcionarioId, nome: '', dias: 1, batidas: 4 })),
    arquivo: { nome: 'a.txt', tamanho: 1, sha256: 'a'.repeat(64), origem: 'afd' },
    batidas: pessoas.flatMap(funcionarioId =>
      horas.map((hora, i) => ({
        funcionarioId,
        tipo: (['Entrada', 'Saída Almoço', 'Retorno Almoço', 'Saída'] as const)[i]!,
        data: `2025-06-03T${hora}:00:00.000Z`,
      })),
    ),
  })
  await gravar('postos/p', { nome: 'Portaria' })
  // The same person has a medical certificate and punches for one day. While the punches exist the
  // extra is sem_valor; once they are undone it becomes cancelado.
  await gravar('ocorrencias/h2', { funcionarioId: 'h2', status: 'Atestado', data: '2025-06-03' })
  const cobertura = { postoId: 'p', data: '2025-06-03', origem: 'avulso', horario: '08:00–17:00', estado: 'publicado' }
  await gravar('turnos/h2', { ...cobertura, funcionarioId: 'h2' })
  await servidor.gatilhos.esperar()
  const daH2 = () => banco.ler<Extra>(`${RAIZ}/extras/h2`)
  expect(await daH2()).toMatchObject({ status: 'sem_valor' })

  // A página fecha-se a meio.
  const fechar = ({ feitos }: Andamento) => {
    if (feitos === 1) throw new Error('fechou-se')
  }
  await expect(desfazerLoteDePonto(loteId, 'engano', fechar)).rejects.toThrow('fechou-se')
  const desfeito = async () => (await banco.ler<LoteDePonto>(`${RAIZ}/pontos_lotes/${loteId}`))?.desfeito
  const quantas = async () => Promise.all(pessoas.map(async id => (await dela('pontos', id)).length))
  // The first person has lost all four punches, the others none, and the batch remembers how many
  // are missing.
  expect([(await desfeito())?.parouEm?.faltam, await quantas()]).toEqual([2, [0, 4, 4]])
  // As de h2 parecem já cá estar, e saíam quando se acabasse de desfazer.
  await expect(importar('h2', ['06-03T11', 'Entrada'])).rejects.toThrow('Acabe de o desfazer em "Lotes"')
  // Quem só cuida de uma empresa não vê os lotes dos outros.
  await gravar(`usuarios/${servidor.uids.RH}`, { permissoes: { empresasPermitidas: ['h2'] } })
  // With another author, and a user limited to one company, the refusal has to name who was
  // undoing the batch instead of pointing to the list.
  await gravar(`pontos_lotes/${loteId}`, { porUid: 'outro' })
  await entrarNoTeste(servidor, 'RH')
  await expect(importar('h2', ['06-03T11', 'Entrada'])).rejects.toThrow('Peça a quem o desfazia, ')
  // The limits are lifted before resuming, so that this user can reach the batch again.
  await gravar(`usuarios/${servidor.uids.RH}`, { permissoes: { empresasPermitidas: [] } })
  await entrarNoTeste(servidor, 'RH')
  await desfazerLoteDePonto(loteId, 'engano')
  expect([await desfeito(), await quantas()]).toEqual([expect.objectContaining({ inteiro: true }), [0, 0, 0]])
  // The mark of where it stopped has to go, since it is what blocks new imports for these people.
  expect(await desfeito()).not.toHaveProperty('parouEm')
  await servidor.gatilhos.esperar()
  expect(await daH2()).toMatchObject({ status: 'cancelado' })
})

test('o arquivo de um mês traz também quem saiu de uma empresa de 5.000 pessoas, e entra num lote só', async () => {
  await entrarNoTeste(servidor, 'RH')
  // Exactly the maximum the entry accepts, with ids and names of realistic length, because the
  // batch document stores both for everyone and must still fit.
  const ids = Array.from({ length: 7_000 }, (_, i) => `pessoa-de-id-comum-${i}`)
  const fichas = banco.lote()
  for (const id of ids) fichas.gravar(`${RAIZ}/funcionarios/${id}`, { nome: 'Maria Aparecida dos Santos Oliveira' })
  // Written without triggers, since none of them matters to this test.
  await banco.semGatilhos().escrever(fichas)
  const { gravados } = await gravarBatidasImportadas({
    ...LOTE,
    pessoas: ids.map(funcionarioId => ({ funcionarioId, nome: '', dias: 22, batidas: 88 })),
    arquivo: { nome: 'a.txt', tamanho: 1, sha256: 'a'.repeat(64), origem: 'afd' },
    batidas: [{ funcionarioId: ids.at(-1)!, tipo: 'Entrada', data: '2025-06-03T11:00:00.000Z' }],
  })
  expect(gravados).toBe(1)
})

test('o que a tela não deixa, o servidor também não', async () => {
  await admitir('caio')
  await admitir('duda', { status: 'Afastado' })
  await entrarNoTeste(servidor, 'RH')
  await expect(darPresenca('duda')).rejects.toThrow('a ficha diz "Afastado"')
  await expect(darPresenca('caio', { fim: '2025-12-31' })).rejects.toThrow('um lote leva até')
  await expect(darPresenca('caio', { motivo: ' ' })).rejects.toMatchObject({ code: 'invalid-argument' })
  // A punch of 10 April lies well before the batch's first day, and the request is refused as a
  // whole.
  await expect(importar('caio', ['04-10T11', 'Entrada'])).rejects.toThrow('do período deste lote')
  const { loteId } = await darPresenca('caio')
  await expect(updateItem('pontos_lotes', loteId, { motivo: 'outro' })).rejects.toMatchObject(RECUSADO)

  await entrarNoTeste(servidor, 'Financeiro')
  await expect(darPresenca('caio')).rejects.toMatchObject(RECUSADO)
  await expect(desfazerLoteDePonto(loteId, 'x')).rejects.toMatchObject(RECUSADO)
  const [registroExterno] = await periodos('caio')
  // Two ways of changing presence without a batch: emptying someone's periods, and giving a person
  // those of another as if they had been copied.
  for (const [id, dados] of [
    ['caio', { registroExterno: [] }],
    ['duda', { registroExterno, registroExternoDe: 'caio' }],
  ] as const)
    await expect(updateItem('escalas', id, dados)).rejects.toThrow('Os dias de presença que o DP lançou')

  // Limits the user to the given companies; an empty list lifts the limit. The user serves the
  // whole file, so the limit is removed when the test ends, even if it fails.
  const limitar = (empresasPermitidas: string[]) =>
    gravar(`usuarios/${servidor.uids.RH}`, { permissoes: { empresasPermitidas } })
  await limitar(['duda'])
  onTestFinished(async () => void (await limitar([])))
  await entrarNoTeste(servidor, 'RH')
  // The user now reaches just duda's company, so caio's batch can be neither repeated nor undone.
  await expect(darPresenca('caio')).rejects.toMatchObject(RECUSADO)
  await expect(desfazerLoteDePonto(loteId, 'x')).rejects.toMatchObject(RECUSADO)
})

test('a gravação que para na segunda falta diz até onde foi, e não dá presença', async () => {
  await entrarNoTeste(servidor, 'RH')
  await admitir('eva')
  // The second date does not exist, which makes the recording fail after the first absence has
  // gone in.
  const eva = { funcionarioId: 'eva', escalaIds: ['eva'], entra: 5, faltas: ['2025-05-27', '2025-05-32'] }
  const pedido = { periodo: { de: LOTE.inicio, ate: LOTE.fim }, motivo: 'livro', filtro: '' }
  await expect(gravarPresenca([eva as unknown as PessoaEscolhida], pedido, { uid: '', nome: '' })).rejects.toThrow(
    '(antes de parar: 1 falta lançada)',
  )
  // Absences are recorded before presence, so stopping there leaves the schedule with no period at
  // all.
  expect(await periodos('eva')).toEqual([undefined])
})

test('o horário do posto só entra na lotação que ainda não o tem, e continua no posto', async () => {
  await abrirAPaginaDoRH()
  const doPosto = { horaEntrada: '07:00', horaSaida: '19:00' }
  const horario = { ...doPosto, completaLotacao: true }
  const quem = ['gal', 'hugo', 'ines']
  for (const id of quem) await admitir(id)
  // Com a janela já aberta, um colega dá as horas a um e passa a outra a outro posto.
  await gravar('escalas/hugo', { horaEntrada: '08:00', horaSaida: '16:00' })
  await gravar('escalas/ines', { postoId: 'outro' })
  // What the open window still believes: everyone at the same post and in need of its hours. The
  // two changes above are not reflected here.
  const pessoas = quem.map(id => {
    const lotacao = { escalaId: id, escalaIds: [id], postoId: 'p', horario, usarHorario: true }
    return { ...lotacao, funcionarioId: id, nome: id, entra: 4, faltas: [] }
  }) as unknown as PessoaEscolhida[]
  const pedido = { periodo: { de: LOTE.inicio, ate: LOTE.fim }, motivo: 'livro', filtro: '' }
  // One schedule is filled in. The other two no longer match what the window showed and are
  // skipped without an error.
  expect(await gravarPresenca(pessoas, pedido, { uid: '', nome: '' })).toMatchObject({ horarios: 1 })
  const horas = await Promise.all(quem.map(async id => (await dela<Lotacao>('escalas', id))[0]!.horaEntrada))
  // The first receives the post's hours, the second keeps those the colleague gave, and the third,
  // now at another post, stays without any.
  expect(horas).toEqual(['07:00', '08:00', undefined])
})
