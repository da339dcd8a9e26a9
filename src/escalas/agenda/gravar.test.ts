/*
 * Exercises the agenda's writes against a test server: publishing shifts, entering and undoing
 * absences, giving days off, removing and restoring shifts, and covering places. The tests call
 * the real writing functions and then check both the sentence shown to the user and what was left
 * in the database. They share one server and one session opened at load time, so they keep apart
 * by using different people or posts, and the order matters where the session changes.
 */
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, outroInstante } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { Lotacao, Turno } from '../tipos'
import { expedientesDosPostos } from '../valendo/expedientes'
import type { CelulaDoDia, PessoaNaCelula } from './celulas'
import { gravarCobertura } from './cobrir/gravarCobertura'
import { decidirFalta, desfazerFalta, gravarFolga, lancarFalta } from './dia/gravarNoDia'
import { devolverTurnos, saemTurnosPublicados, tirarTurnos, turnosATirar } from './dia/tirarDoDia'
import { publicarTurnos } from './gravarTurnos'
import { idDoTurno } from './turno'

const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const { banco } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const expedientes = expedientesDosPostos({ postos: [], config: null })
const daqui = (dias: number) => somarDias(hoje(), dias)
/**
 * Just the fields these writes need, cast to the full type. The state 'nao-publicado' is what
 * makes publicarTurnos pick the person up.
 */
const pessoa = (nome: string) =>
  ({
    funcionarioId: nome,
    nome,
    funcao: 'Vigilante',
    horario: '07:00–19:00',
    estado: 'nao-publicado',
  }) as PessoaNaCelula
/**
 * Reads back what one person has in a collection, whatever the post or day, so a name reused
 * across tests would mix their results.
 */
const dela = <T>(colecao: string, quem: string) =>
  banco.buscar<T>(`${RAIZ}/${colecao}`, { filtros: [['funcionarioId', '==', quem]] })

test('a publicação que para no meio diz até onde foi', async () => {
  // The first 450 people fill exactly one batch. The 451st, with a slash in the id, falls alone
  // into the second batch and makes it fail, so the error must report 450 and the database must
  // hold 450.
  const pessoas = [...Array.from({ length: 450 }, (_, i) => pessoa(`p${i}`)), pessoa('com/barra')]
  const celula = { postoId: 'grande', data: hoje(), pessoas } as CelulaDoDia
  await expect(publicarTurnos([celula], 'Grande')).rejects.toThrow('Publiquei 450 de 451 turnos; o resto NÃO foi')
  expect(await banco.contar(`${RAIZ}/turnos`, { filtros: [['postoId', '==', 'grande']] })).toBe(450)
})

test('desfazer a falta leva a ausência dela, com o motivo, e deixa o atestado entregue depois', async () => {
  const lugar = { postoId: 'p', data: hoje() }
  await lancarFalta(lugar, pessoa('Ana'), { motivo: 'falta', observacao: 'ligou às 6h', precisaDeAprovacao: true })
  const [fato] = await dela<{ id: string }>('ocorrencias', 'Ana')
  expect(fato).toMatchObject({ status: 'Falta', aprovacao: 'pendente', origem: 'agenda' })
  // The note is searched for in the whole serialized record, so it may not leak into the
  // occurrence under any field name.
  expect(JSON.stringify(fato)).not.toContain('ligou')
  expect(await dela('turnos', 'Ana')).toMatchObject([{ estado: 'recusado', faltaId: fato!.id }])

  // Same person, post and day as the absence, but written separately. The undo must tell the two
  // apart and remove only the one that it created.
  await banco.gravar(`${RAIZ}/ocorrencias/atestado`, { ...lugar, funcionarioId: 'Ana', status: 'Atestado' })
  // Rui is published in Ana's place. Undoing her absence does not take him out, so the returned
  // sentence has to warn that he is still scheduled.
  const cobre = { funcionarioId: 'Ana', nome: 'Ana' }
  const doRui = { ...lugar, funcionarioId: 'rui', funcionarioNome: 'Rui', origem: 'avulso', estado: 'publicado', cobre }
  await banco.gravar(`${RAIZ}/turnos/${idDoTurno('p', hoje(), 'rui')}`, doRui)
  // Quem a cobria continuaria a receber o dia.
  expect(await desfazerFalta(lugar, pessoa('Ana'))).toContain('Rui continua na escala no lugar desta pessoa em')
  expect(await dela('ocorrencias', 'Ana')).toMatchObject([{ id: 'atestado' }])
  // The reason is kept in a second collection, and must go together with the absence it belongs
  // to.
  expect(await dela('ocorrencias_detalhe', 'Ana')).toEqual([])
  expect(await dela('turnos', 'Ana')).toMatchObject([{ estado: 'publicado', faltaId: null }])
})

test.each([
  // A primeira: o atestado das outras abona o dia, e já não se lança nele uma falta.
  ['falta', false, 'A vaga já está aberta.'],
  ['atestado', false, 'peça ao DP que a tire.'],
  ['atestado', true, 'a folha segue o ponto.'],
])('lançado na agenda um dia com falta lançada à mão (%s, por aprovar: %s), a operação lê "%s"', async (...caso) => {
  const [motivo, precisaDeAprovacao, fim] = caso
  // An adjustment entered by hand for the same day. It must still be there after the absence is
  // entered from the agenda, whichever ending the sentence takes.
  const aMao = `${RAIZ}/frequencia_ajustes/Olga_${hoje()}`
  await banco.gravar(aMao, { funcionarioId: 'Olga', data: hoje(), status: 'falta' })
  const frase = await lancarFalta({ postoId: 'p', data: hoje() }, pessoa('Olga'), {
    ...{ motivo, precisaDeAprovacao, observacao: '' },
  })
  expect(frase.endsWith(fim)).toBe(true)
  expect(await banco.ler(aMao)).toBeTruthy()
})

test('do atestado lançado dia a dia, a operação ouve ao segundo dia que o inteiro se registra em Ausências', async () => {
  // Enters one day of the same certificate and tells whether the answer suggested registering the
  // whole of it in Ausências.
  const lancar = async (dias: number) => {
    const falta = { motivo: 'atestado', observacao: '', precisaDeAprovacao: true }
    const frase = await lancarFalta({ postoId: 'p', data: daqui(dias) }, pessoa('Eva'), falta)
    // Lets the server's triggers finish before the next day is entered, so that the second call
    // does not race with the effects of the first.
    await servidor.gatilhos.esperar()
    return frase.includes('Se é o mesmo atestado, registre-o inteiro em Ausências')
  }
  // The array elements are awaited from left to right, so day 0 is fully entered before day 1. The
  // hint is expected on the second alone.
  expect([await lancar(0), await lancar(1)]).toEqual([false, true])
})

test('duas folgas dadas ao mesmo tempo ficam as duas', async () => {
  await banco.gravar(`${RAIZ}/escalas/bia`, {
    funcionarioId: 'Bia',
    postoId: 'p',
    tipoJornada: '12x36',
    diaBase: hoje(),
  })
  // Both calls start before either has finished. Writing back a list read beforehand would lose
  // one of the two days, and the next check wants both.
  await Promise.all([2, 4].map(dias => gravarFolga('bia', 'Bia', daqui(dias), true, dias === 4)))
  expect((await banco.ler<Lotacao>(`${RAIZ}/escalas/bia`))!.diasAjustados!.map(({ data }) => data)).toEqual(
    [2, 4].map(daqui),
  )
  const cobertura = { funcionarioId: 'Bia', postoId: 'q', data: daqui(2), horario: '07:00–19:00', origem: 'avulso' }
  await banco.gravar(`${RAIZ}/turnos/${idDoTurno('q', daqui(2), 'Bia')}`, cobertura)
  // The cover in post q runs 07:00–19:00 and Bia's own hours become 18:00–06:00, so the two
  // overlap from 18:00 to 19:00. That one hour is enough to refuse giving her back day 2, while
  // day 4, with no cover, goes through.
  await banco.atualizar(`${RAIZ}/escalas/bia`, { horaEntrada: '18:00', horaSaida: '06:00' })
  await expect(gravarFolga('bia', 'Bia', daqui(2), false)).rejects.toThrow('já está escalada em outro posto')
  expect(await gravarFolga('bia', 'Bia', daqui(4), false)).toBe(
    'Bia volta a trabalhar neste dia. Os turnos já publicados saíram: publique o período de novo.',
  )
})

test('de quem se tira do posto, sabe-se se saem turnos já publicados', async () => {
  const publicar = (dias: number, postoId: string, campos: Partial<Turno> = {}) =>
    banco.gravar(`${RAIZ}/turnos/${idDoTurno(postoId, daqui(dias), 'Lia')}`, {
      ...{ postoId, data: daqui(dias), funcionarioId: 'Lia', estado: 'publicado' },
      ...campos,
    })
  // None of these three counts as a published shift that would leave: the first is in the past,
  // the second belongs to another post, and the third is avulso. The shift on day 4, added next,
  // has none of those exceptions and turns the answer to true.
  await Promise.all([publicar(-1, 'p'), publicar(2, 'q'), publicar(3, 'p', { origem: 'avulso' })])
  expect(await saemTurnosPublicados('Lia', 'p')).toBe(false)
  await publicar(4, 'p')
  expect(await saemTurnosPublicados('Lia', 'p')).toBe(true)
})

test('tirar o terceiro de cinco dias leva os que faltam; o desfazer devolve só os que ninguém escalou de novo', async () => {
  const cobrir = (dias: number, campos: Partial<Turno>) =>
    banco.gravar(`${RAIZ}/turnos/${idDoTurno('p', daqui(dias), 'Caio')}`, {
      postoId: 'p',
      data: daqui(dias),
      funcionarioId: 'Caio',
      origem: 'avulso',
      estado: 'publicado',
      ...campos,
    })
  // Five days of one cover group, two before today and three from today on. Removing from today
  // therefore yields 3 ids and leaves 2 in place.
  for (const dias of [-2, -1, 0, 1, 2]) await cobrir(dias, { cobre: { grupoId: 'g' }, semComparecimento: { em: 'x' } })
  const { ids, ficam } = await turnosATirar({ postoId: 'p', data: hoje() }, 'Caio', hoje())
  expect([ids.length, ficam]).toEqual([3, 2])
  const tirados = await tirarTurnos(ids, 'Caio', hoje())
  // Day 2 is scheduled again under another group between the removal and the undo, so the undo may
  // restore just two of the three shifts.
  await cobrir(2, { cobre: { grupoId: 'outro' } })

  expect(await devolverTurnos(tirados)).toBe(
    '1 turno(s) já tinham sido escalados de novo e ficaram como estão. Os 2 turnos voltaram para a escala.',
  )
  const grupos = (await dela<Turno>('turnos', 'Caio'))
    .sort((a, b) => a.data.localeCompare(b.data))
    .map(t => t.cobre?.grupoId)
  // In date order: two days that were not removed, two restored with their old group, and day 2
  // still holding the newer one.
  expect(grupos).toEqual(['g', 'g', 'g', 'g', 'outro'])
  // By now the three days are occupied again, so a second undo has nothing to restore and must
  // fail instead of reporting success.
  await expect(devolverTurnos(tirados)).rejects.toThrow('os 3 turnos já foram escalados de novo')
})

test('a cobertura de um empregado que também trabalha por diária fica na agenda como a de um freelancer', async () => {
  const vinculo = 'CLT - Prazo Indeterminado'
  // Both people have a CLT record, but noe also holds a Freelancer posting in another post. With
  // comoDiaria set, that posting is what makes his cover count as freelancer work; lia has none
  // and stays clt, with the notice.
  const escalas = [{ id: 'e', funcionarioId: 'noe', postoId: 'q', tipoJornada: 'Freelancer' }] as Lotacao[]
  const escolhidos = ['noe', 'lia'].map(id => {
    const pessoa = { id, nome: id, vinculo } as Funcionario
    return { pessoa, escalas: id === 'noe' ? escalas : [], turnos: [], ferias: [], ocorrencias: [], expedientes }
  })
  const alvo = { postoId: 'dois', dias: [daqui(3)], horario: '07:00–19:00', hoje: hoje(), nomeDoPosto: () => 'P' }
  const pedido = { alvo, escolhidos, funcao: '', cobre: null, reforcos: [], comoDiaria: true, descansos: [] }
  await gravarCobertura({ ...pedido, vagaVistaEm: new Date().toISOString() }, async () => true)
  const [noe] = await dela<Turno>('turnos', 'noe')
  const [lia] = await dela<Turno>('turnos', 'lia')
  expect([noe?.vinculo, noe?.avisoClt, lia?.vinculo, lia?.avisoClt]).toEqual(['freelancer', undefined, 'clt', true])
})

test('de dois escalados para uma vaga, o que vai de reforço fica-o em todos os dias, e não se toma por quem a preenche', async () => {
  const alvo = {
    postoId: 'refo',
    dias: [daqui(3), daqui(4)],
    horario: '07:00–19:00',
    hoje: hoje(),
    nomeDoPosto: () => 'P',
  }
  // The confirmation callback answers no, so a null result means that a question was asked and
  // declined, and a sentence means that the people went in.
  const escalar = (ids: string[], reforcos: string[], vagaVistaEm: string) =>
    gravarCobertura(
      {
        alvo,
        escolhidos: ids.map(id => ({
          pessoa: { id, nome: id, vinculo: 'Freelancer' } as Funcionario,
          ...{ escalas: [], turnos: [], ferias: [], ocorrencias: [], expedientes },
        })),
        funcao: 'Vigilante',
        cobre: { motivo: 'vaga' },
        reforcos,
        comoDiaria: false,
        descansos: [],
        vagaVistaEm,
      },
      async () => false,
    )
  // A moment before any of the writes below, so that whoever is scheduled here counts as having
  // arrived after the vacancy was seen.
  const antes = new Date(Date.now() - 5).toISOString()
  await escalar(['Rita'], ['Rita'], antes)
  // Rita went in as reinforcement and does not fill the vacancy, so Saul and Teo enter without a
  // question. Saul does fill it, and that is why Ugo is stopped next.
  expect(await escalar(['Saul', 'Teo'], ['Teo'], antes)).toContain('Saul, Teo entraram')
  expect(await escalar(['Ugo'], [], antes)).toBeNull()
  const turnos = await banco.buscar<Turno>(`${RAIZ}/turnos`, { filtros: [['postoId', '==', 'refo']] })
  const deReforco = turnos.filter(({ cobre }) => cobre?.reforco).map(({ funcionarioId }) => funcionarioId)
  // Two reinforcements over two days give four shifts, so the mark has to be on both days of each
  // person.
  expect(deReforco.sort()).toEqual(['Rita', 'Rita', 'Teo', 'Teo'])
})

test('quem escala para um lugar que outra pessoa acabou de preencher fica a sabê-lo, e só ficam dois se os quer', async () => {
  const alvo = { postoId: 'so-um', dias: [daqui(3)], horario: '07:00–19:00', hoje: hoje(), nomeDoPosto: () => 'P' }
  const perguntas: string[] = []
  type Pedido = Partial<Parameters<typeof gravarCobertura>[0]> & { cobertoId?: string }
  // Schedules one person in place of cobertoId and answers any question with quer. The fields in
  // pedido override the defaults, which describe someone who saw the place open.
  const escalar = async (id: string, quer: boolean, { cobertoId = 'Davi', ...pedido }: Pedido = {}) => {
    await banco.mesclar(`${RAIZ}/funcionarios/${id}`, { nome: id, vinculo: 'Freelancer' })
    const pessoa = { id, nome: id, vinculo: 'Freelancer' } as Funcionario
    return gravarCobertura(
      {
        alvo,
        escolhidos: [{ pessoa, escalas: [], turnos: [], ferias: [], ocorrencias: [], expedientes }],
        funcao: 'Vigilante',
        cobre: { funcionarioId: cobertoId, nome: cobertoId, motivo: 'falta' },
        reforcos: [],
        comoDiaria: false,
        descansos: [],
        vagaVistaEm: aberta,
        lugarAberto: true,
        ...pedido,
      },
      async ({ mensagem }) => !!perguntas.push(String(mensagem)) && quer,
    )
  }
  const naEscala = async () =>
    (await banco.buscar<Turno>(`${RAIZ}/turnos`, { filtros: [['postoId', '==', 'so-um']] })).map(t => t.funcionarioId)
  // Read by escalar only when it is called, which is why it can be declared after the function.
  const aberta = new Date().toISOString()
  await outroInstante()

  expect(await escalar('Gil', false)).toContain('Gil entrou')
  // Publicado antes de se abrir a outra janela, só depois chegou ao servidor.
  await banco.atualizar(`${RAIZ}/turnos/${idDoTurno('so-um', daqui(3), 'Gil')}`, {
    publicadoEm: '2026-01-01T00:00:00Z',
  })
  // Hugo covers a different absent person, so Gil's presence in the same post and hours is no
  // conflict and no question is asked.
  expect(await escalar('Hugo', false, { cobertoId: 'Outro' })).toContain('Hugo entrou')
  expect(perguntas).toEqual([])
  // Gil's publication stamp was set back to before the window opened, yet the question must still
  // come. The test thus fails if the check relies on publicadoEm to know who arrived later.
  expect(await escalar('Ivo', false)).toBeNull()
  expect(await naEscala()).toEqual(['Gil', 'Hugo'])
  expect(await escalar('Ivo', true)).toContain('Ivo entrou')
  expect(await naEscala()).toEqual(['Gil', 'Hugo', 'Ivo'])
  // One question for each of Ivo's two attempts, both naming Gil and not Hugo, who covers someone
  // else.
  expect(perguntas).toEqual(Array(2).fill(expect.stringContaining('escalou Gil em')))

  // Quem abre a janela com o lugar já preenchido não viu vaga nenhuma.
  await outroInstante()
  // Taken after Gil is in. With lugarAberto false the place was already filled when the window
  // opened, so the question changes its wording from someone having just scheduled him to his
  // being already scheduled.
  const vagaVistaEm = new Date().toISOString()
  expect(await escalar('Juca', false, { vagaVistaEm, lugarAberto: false })).toBeNull()
  expect(perguntas.at(-1)).toContain('Já se escalou Gil em')
  // 19:00–07:00 only touches Gil's 07:00–19:00 at the edges, so at night Juca enters without a
  // question.
  const deNoite = { alvo: { ...alvo, horario: '19:00–07:00' }, lugarAberto: false }
  expect(await escalar('Juca', false, { vagaVistaEm, ...deNoite })).toContain('Juca entrou')
  // Here lugarAberto keeps its default of true: the place was seen open after Gil had gone in, so
  // his shift is no surprise and Leo enters unasked.
  expect(await escalar('Leo', false, { vagaVistaEm })).toContain('Leo entrou')
})

test('recusada a falta de quem trabalha por diária, não se fala da folha, que ele não tem', async () => {
  // Changes the session of the shared server to RH. It is the last test, so the ones above still
  // run as Operacional.
  await entrarNoTeste(servidor, 'RH')
  const falta = {
    id: 'do-bruno',
    funcionarioId: 'Bruno',
    data: hoje(),
    status: 'Falta',
    aprovacao: 'pendente',
  } as const
  await banco.gravar(`${RAIZ}/ocorrencias/do-bruno`, falta)
  // Refuses the same absence twice, changing nothing but the vinculo, so any difference between
  // the sentences comes from it. The sentence uses the first name alone.
  const recusar = (vinculo: 'clt' | 'freelancer') => decidirFalta(falta, { nome: 'Bruno Sá', vinculo }, false)
  expect(await recusar('freelancer')).toBe('Falta de Bruno recusada. Se a pessoa vem, use Desfazer a falta.')
  expect(await recusar('clt')).toContain('a folha segue o ponto')
})
