/*
 * Writes schedule changes to the test server and checks which it refuses, and with what sentence.
 * Tests seed people and postings straight into the database with guardar, then act through
 * gravarEmLote or the functions that move, close and reopen postings. One signed-in user and one
 * database serve the whole run, so the release document, the holiday list and the user's
 * permissions carry over to the next test unless rewritten.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test } from 'vitest'
import { diaDaSemana, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { gravarEmLote, type ItemDoLote } from '@/data/gravacao/lote'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { idDoTurno } from '../agenda/turno'
import { encerrarLotacao, reabrirLotacao } from '../lotar/gravarLotacao'
import type { Lotacao, Remanejo } from '../tipos'
import { encerrarRemanejo, gravarRemanejo } from '../trocar/gravarRemanejo'
import type { PedidoDeRemanejo } from '../trocar/remanejo'

const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const SEMANA_LONGA = /passa de \d+ h na semana/
const VENCIDA = 'A carteira de vigilante (CNV) venceu em'
const guardar = (caminho: string, dados: object) => servidor.banco.gravar(`${RAIZ}/${caminho}`, dados as never)
/** O dia 0 é uma segunda-feira que ainda vem. */
const dia = (n: number) => somarDias(hoje(), 15 - diaDaSemana(hoje()) + n)
/**
 * 17 × 365 is 6205 days, four or five short of 17 years. dia(0) lies more than a week ahead, so
 * the person has turned 17 by then.
 */
const MENOR = { dataNasc: somarDias(hoje(), -17 * 365) }

/** Três plantões na semana do dia 0: 33 horas. */
async function plantonista(id: string, ficha = {}) {
  // Counting from dia(1), a Tuesday, 12x36 puts the shifts on odd days. The tests use the even
  // ones, such as 0, 2 and 4, as days off.
  const lotacao = { funcionarioId: id, postoId: 'A', status: 'Ativo', tipoJornada: '12x36', diaBase: dia(1) }
  const escala = { ...lotacao, horaEntrada: '07:00', horaSaida: '19:00' }
  await guardar(`funcionarios/${id}`, { nome: id, ...ficha })
  await guardar(`escalas/${id}`, escala)
  return { ...escala, id } as Lotacao
}

/**
 * The id comes from post, day and person, so a second call for the same person and day addresses
 * the same shift.
 */
const avulso = (funcionarioId: string, n: number, horario: string, campos = {}): ItemDoLote => ({
  name: 'turnos',
  id: idDoTurno('B', dia(n), funcionarioId),
  data: { funcionarioId, postoId: 'B', data: dia(n), horario, origem: 'avulso', estado: 'publicado', ...campos },
})

/**
 * There is a single release document, "l": each call takes the place of the previous release, and
 * a call without rules leaves nothing released.
 */
const liberar = (alvoId: string, ...regras: string[]) =>
  guardar('liberacoes_emergencia/l', {
    escopo: 'posto',
    alvoId,
    regras,
    valeAte: new Date(Date.now() + 3_600_000).toISOString(),
  })

test('os turnos gravados juntos somam na semana, e só a liberação deste posto os deixa passar', async () => {
  await plantonista('ana')
  const dois = [0, 2].map(n => avulso('ana', n, '08:00–14:00'))
  // On top of the 33 hours, one 08:00–14:00 shift fits and two do not. The refusal shows that
  // shifts in one batch count towards each other.
  await expect(gravarEmLote(dois)).rejects.toThrow(SEMANA_LONGA)
  await gravarEmLote(dois.slice(0, 1))
  // Same id as the shift just saved, so the longer hours count instead of the earlier six, not on
  // top of them.
  await expect(gravarEmLote([avulso('ana', 0, '07:00–19:00')])).rejects.toThrow(SEMANA_LONGA)
  // A is the person's own post, but the shifts are at B, and the release is looked up for the post
  // that receives the shift.
  await liberar('A', 'semana-acima-do-limite')
  await expect(gravarEmLote(dois)).rejects.toThrow(SEMANA_LONGA)
  await liberar('B', 'semana-acima-do-limite')
  await gravarEmLote(dois)
  await liberar('B')
  // The release is now empty and the week is still over the limit, yet recording presence on a
  // shift already saved goes through.
  await gravarEmLote([avulso('ana', 2, '08:00–14:00', { presencaManual: 'agora' })])
})

test('ficar doze dias sem folga avisa quem escala, e não barra', async () => {
  const recepcao = { funcionarioId: 'gil', postoId: 'A', status: 'Ativo', tipoJornada: '5x2' }
  await guardar('funcionarios/gil', { nome: 'gil' })
  await guardar('escalas/gil', { ...recepcao, horaEntrada: '08:00', horaSaida: '14:00' })
  // Saturday and Sunday join two Monday-to-Friday weeks: days 0 to 11, twelve in a row.
  await gravarEmLote([5, 6].map(n => avulso('gil', n, '08:00–14:00')))
  expect(await servidor.banco.buscar(`${RAIZ}/turnos`, { filtros: [['funcionarioId', '==', 'gil']] })).toHaveLength(2)
})

test.each([
  [
    'menor de 18 à noite',
    'bia',
    0,
    '21:00–23:00',
    {},
    'bia: Tem 17 anos: menor de 18 não trabalha entre 22:00 e 05:00',
  ],
  ['quem está de atestado', 'caio', 2, '08:00–10:00', {}, 'caio: Está afastado(a) por atestado'],
  [
    'quem está noutro posto nessa hora',
    'davi',
    1,
    '08:00–10:00',
    {},
    'davi: Nesse horário ela já trabalha em outro posto',
  ],
  ['por um remanejo que não existe', 'eva', 0, '08:00–10:00', { remanejoId: 'inventado' }, 'Seu acesso não permite'],
])('o servidor não escala %s, e diz porquê', async (_, quem, n, horario, campos, porque) => {
  await plantonista(quem, MENOR)
  // The catalogue marks both rules as not liftable, so naming them in a release must change
  // nothing.
  await liberar('B', 'menor-de-18', 'escalado-em-atestado')
  await guardar('ocorrencias/o', { funcionarioId: 'caio', data: dia(1), dataFim: dia(3), status: 'Atestado' })
  await expect(gravarEmLote([avulso(quem, n, horario, campos)])).rejects.toThrow(porque)
  // The same person is accepted on day 4, which shows that the shift was refused and not the
  // person.
  await gravarEmLote([avulso(quem, 4, '08:00–10:00')])
})

test('a quem só vê alguns postos, a recusa não conta o que a pessoa faz nos outros', async () => {
  await plantonista('olga')
  const perfil = `${RAIZ}/usuarios/${servidor.uids.Operacional}`
  // Later tests use this same user, so the restriction must be lifted even when an assertion
  // fails.
  onTestFinished(async () => void (await servidor.banco.atualizar(perfil, { permissoes: {} })))
  for (const [postosPermitidos, porque] of [
    [['B'], 'A pessoa tem horas ou ausência num posto que você não vê: peça a quem vê todos os postos.'],
    [['A', 'B'], 'olga: Nesse horário ela já trabalha em outro posto'],
  ] as const) {
    // The shift is blocked both times by the work at A. Seeing only B, the user gets the generic
    // sentence; seeing A as well, the one that names the clash.
    await servidor.banco.atualizar(perfil, { permissoes: { postosPermitidos } })
    await expect(gravarEmLote([avulso('olga', 1, '08:00–10:00')])).rejects.toThrow(porque)
  }
})

test('o remanejo passa pelas mesmas travas, e não se encerra deixando plantão no destino', async () => {
  const escala = await plantonista('gil', MENOR)
  const pedido = { escala, paraPostoId: 'B', deISO: dia(1), ateISO: dia(3), funcao: 'Porteiro', motivo: 'vaga' }
  // The validation is handed over with nothing in impede, so the refusal below has to come from
  // the write itself.
  const validacao = { impede: [], dias: [dia(1), dia(3)], fora: [], voltaEm: dia(4), origemPublicadas: [] }
  const remanejar = (horario: string) => gravarRemanejo({ ...pedido, horario } as PedidoDeRemanejo, validacao, 'A')
  await expect(remanejar('19:00–07:00')).rejects.toThrow('menor de 18 não trabalha entre')
  const remanejo = await servidor.banco.ler<Remanejo>(`${RAIZ}/escalas_remanejos/${await remanejar('08:00–18:00')}`)
  // Stopping at dia(2) would leave the dia(3) shift behind at B.
  await expect(encerrarRemanejo(remanejo!, dia(2), 'Voltou', hoje(), [])).rejects.toThrow('Ficariam no destino')
})

test('na semana de um feriado em que a pessoa folga, o servidor aceita o sábado que a tela aceita', async () => {
  const administrativa = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' }
  const escala = { ...(await plantonista('lara')), ...administrativa }
  // The server reads the stored posting, so changing only the object in the request would not be
  // enough.
  await guardar('escalas/lara', escala)
  const pedido = { escala, paraPostoId: 'B', deISO: dia(5), ateISO: dia(5), funcao: 'Porteiro', motivo: 'vaga' }
  const validacao = { impede: [], dias: [dia(5)], fora: [], voltaEm: dia(6), origemPublicadas: [] }
  const remanejar = () => gravarRemanejo({ ...pedido, horario: '08:00–17:00' } as PedidoDeRemanejo, validacao, 'A')
  await expect(remanejar()).rejects.toThrow(SEMANA_LONGA)
  // Saturday would be a sixth working day; with Wednesday as a holiday the week is back to five.
  await guardar('config/dp', { feriadosExtras: [dia(2)] })
  await remanejar()
})

test('no feriado em que folga, a pessoa cobre outro posto à hora do seu, sem emergência', async () => {
  const administrativa = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' }
  await guardar('escalas/nina', { ...(await plantonista('nina')), ...administrativa })
  // Clears the holiday left by the previous test, so that the first attempt meets an ordinary
  // Friday.
  await guardar('config/dp', { feriadosExtras: [] })
  const cobrir = () => gravarEmLote([avulso('nina', 4, '08:00–16:00')])
  await expect(cobrir()).rejects.toThrow('já trabalha em outro posto')
  await guardar('config/dp', { feriadosExtras: [dia(4)] })
  await cobrir()
})

test('o turno publicado no posto de que a pessoa já saiu não a prende nele', async () => {
  const escala = await plantonista('maia')
  const noPosto = { funcionarioId: 'maia', postoId: 'Z', data: dia(1), horario: '07:00–19:00', estado: 'publicado' }
  // The person is posted at A and has no posting at Z. If this shift still counted, it would clash
  // with the same hours at B.
  await guardar(`turnos/${idDoTurno('Z', dia(1), 'maia')}`, noPosto)
  const pedido = { escala, paraPostoId: 'B', deISO: dia(1), ateISO: dia(1), funcao: 'Porteiro', motivo: 'vaga' }
  const validacao = { impede: [], dias: [dia(1)], fora: [], voltaEm: dia(2), origemPublicadas: [] }
  await gravarRemanejo({ ...pedido, horario: '07:00–19:00' } as PedidoDeRemanejo, validacao, 'A')
})

test('o vigilante de carteira vencida só assume um posto com a liberação dele; a saída de agora se desfaz', async () => {
  await plantonista('hugo', { cargo: 'Vigilante', cnvValidade: somarDias(hoje(), -1) })
  const mudar = (data: Partial<Lotacao>, id = 'hugo') => gravarEmLote([{ name: 'escalas', id, data, atualizar: true }])
  await liberar('C', 'documento-vencido')
  await expect(mudar({ postoId: 'B' })).rejects.toThrow(VENCIDA)
  await mudar({ status: 'Inativo' })
  // Coming back needs no release because the exit from this same post was recorded less than an
  // hour ago.
  await mudar({ status: 'Ativo' })
  await mudar({ postoId: 'C' })
  await guardar('escalas/antiga', { funcionarioId: 'hugo', postoId: 'B', status: 'Inativo' })
  // This posting was stored already inactive, with no recent exit from B to undo, so activating it
  // counts as taking the post.
  await expect(mudar({ status: 'Ativo' }, 'antiga')).rejects.toThrow(VENCIDA)
})

test('também se desfaz a que tinha dito um último dia de antes de ele mudar para o posto', async () => {
  const ha = (dias: number) => somarDias(hoje(), -dias)
  const noA = await plantonista('ugo', { cargo: 'Vigilante', cnvValidade: ha(1) })
  const noB = { ...noA, postoId: 'B', anteriores: [{ campo: 'postoId', ate: ha(5), valor: 'A' }] }
  await guardar('escalas/ugo', noB)
  // The last day given, eight days ago, falls while the person was still at A, since the move to B
  // came after day five. Reopening must still bring back B.
  await encerrarLotacao(noB, [noB], false, ha(8))
  await reabrirLotacao(noB, [noB])
  expect(await servidor.banco.ler(`${RAIZ}/escalas/ugo`)).toMatchObject({ status: 'Ativo', postoId: 'B' })
})

test('um dia trocado na lotação não tira da folga quem cobre outro posto, a não ser por uma troca liberada', async () => {
  const { id } = await plantonista('iara')
  await gravarEmLote([avulso('iara', 2, '08:00–14:00')])
  const trabalhar = (...dias: number[]): ItemDoLote => ({
    name: 'escalas',
    id,
    data: { diasAjustados: dias.map(n => ({ data: dia(n), trabalha: true })) },
    atualizar: true,
  })
  await gravarEmLote([trabalhar(4)])
  // Day 4 was already changed and is free; day 2 is the new one, and there the 07:00–19:00 shift
  // meets 08:00–14:00 at B.
  await expect(gravarEmLote([trabalhar(2, 4)])).rejects.toThrow('já está escalada em outro posto no horário dela')

  const por = { uid: servidor.uids.Operacional, nome: 'Operacional', em: 'agora' }
  const troca = (liberadaPor: object | null): ItemDoLote => ({
    name: 'escalas_trocas',
    id: 't',
    data: {
      tipo: 'repasse',
      estado: 'aprovada',
      pedidaPor: por,
      decididaPor: por,
      liberadaPor,
      funcionarioId: 'ana',
      aFuncionarioId: 'ana',
      aEscalaId: 'ana',
      aDia: dia(2),
      bEscalaId: id,
    },
    criar: true,
  })
  // An approved swap is not enough by itself: without liberadaPor the clash still blocks.
  await expect(gravarEmLote([troca(null), trabalhar(2, 4)])).rejects.toThrow(
    'já está escalada em outro posto no horário dela',
  )
  // The swap travels in the same batch and its own release names the blocking rule, so no
  // emergency release is needed.
  await gravarEmLote([troca({ ...por, regras: ['conflito-da-noite'] }), trabalhar(2, 4)])
})
