/*
 * Checks what the papers' reader brings back from a test server: the tests write records, read
 * them through lerDadosDosPapeis and compare the night settings, grid or days that come out. The
 * server is opened once for the file and no test clears it, so the tests keep to different people
 * and posts. The last two also close, move and reopen a lotacao through the real functions, since
 * the grid must follow what those write. Their dates are counted back from hoje(), while the first
 * two use fixed ones.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { idDoTurno } from '../agenda/turno'
import { encerrarLotacao, gravarLotacao, reabrirLotacao } from '../lotar/gravarLotacao'
import type { Lotacao } from '../tipos'
import { registrosDaPessoa } from './dadosDosPapeis'
import { diasDaPessoa, diasDoPeriodo } from './diasDaPessoa'
import { lerDadosDosPapeis } from './lerDadosDosPapeis'
import { mudancasNoPosto, quadroDoPosto } from './quadroDoPosto'

const { servidor } = await entrarNoAmbienteDeTeste('RH')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * The cast to never lets a test write a record with just the fields it needs.
 */
const guardar = (caminho: string, dados: object) => servidor.banco.gravar(`${RAIZ}/${caminho}`, dados as never)

/** As linhas do quadro do posto, como se imprime. */
async function quadro(postoId: string, de: Dia, ate: Dia) {
  const lidos = await lerDadosDosPapeis({ tipo: 'posto', alvoId: postoId }, { de, ate }, 'funcionarios')
  // marca is not among what the reader gathers, so it is added before the data reaches the grid.
  const dados = { ...lidos, marca: { empresa: 'Casa' } }
  return { ...quadroDoPosto(dados, postoId, diasDoPeriodo(dados)), mudancas: mudancasNoPosto(dados, postoId) }
}

test('a noite que começa mais cedo desde janeiro não muda as horas do papel de dezembro', async () => {
  const dp = `${RAIZ}/config/dp`
  await servidor.banco.gravar(dp, { noturno: { inicioMin: 22 * 60 } })
  // Merged over the first write, so the 22:00 start must still be found for December; valeDesde
  // gives the first day of the 21:00 one.
  await servidor.banco.mesclar(dp, { noturno: { inicioMin: 21 * 60 }, valeDesde: '2027-01-01' })
  // A paper for a client has no lotacao, so noturno comes from the settings dated at the period's
  // first day and not from a convention.
  const noiteEm = async (mes: string) => {
    const periodo = { de: `${mes}-01`, ate: `${mes}-31` }
    return (await lerDadosDosPapeis({ tipo: 'cliente', alvoId: 'lago' }, periodo, 'funcionarios')).noturno?.inicioMin
  }
  expect([await noiteEm('2026-12'), await noiteEm('2027-01')]).toEqual([22 * 60, 21 * 60])
})

test('o atestado e a falta lançados em Frequência não passam por dias de trabalho, nem a cobertura no papel da própria pessoa', async () => {
  const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
  const elza = { funcionarioId: 'elza', postoId: 'portaria', status: 'Ativo', noPostoDesde: '2026-10-01', ...jornada }
  await guardar('postos/portaria', { nome: 'Portaria', clienteId: 'lago' })
  await guardar('funcionarios/elza', { nome: 'Elza', admissao: '2026-10-01', status: 'Ativo' })
  await guardar('escalas/elza', elza)
  for (const [data, status] of Object.entries({
    '2026-11-03': 'atestado',
    '2026-11-04': 'falta',
    '2026-11-09': 'folga',
  }))
    await guardar(`frequencia_ajustes/elza_${data}`, { funcionarioId: 'elza', data, status })
  // 3 to 6 November 2026 run from Tuesday to Friday, four workdays in a 5x2. The two absences
  // leave two days of eight hours (08:00 to 17:00 less the 60-minute break), hence 16.
  expect((await quadro('portaria', '2026-11-03', '2026-11-06')).pessoas).toMatchObject([
    { celulas: ['A', 'A', 'T', 'T'], plantoes: 2, horas: 16 },
  ])

  const cobre = { funcionarioId: 'elza', nome: 'Elza', motivo: 'atestado', grupoId: 'g' }
  // The shift is stored under Lauro's funcionarioId and names Elza only in cobre, so a search for
  // her own shifts would not find it.
  const lauro = { funcionarioId: 'lauro', postoId: 'portaria', data: '2026-11-10', horario: '08:00–17:00', cobre }
  await guardar('turnos/lauro', { ...lauro, origem: 'avulso', publicadoEm: '2026-11-09T20:00:00.000Z' })
  const periodo = { de: '2026-11-09', ate: '2026-11-11' }
  const dados = await lerDadosDosPapeis({ tipo: 'pessoa', alvoId: 'elza' }, periodo, 'funcionarios')
  const dias = diasDaPessoa(registrosDaPessoa({ ...dados, marca: { empresa: 'Casa' } }, 'elza'))
  // The 10th has no entry in Frequência: it is an absence only because Lauro's shift was read too.
  expect(dias.map(({ situacao }) => situacao)).toEqual(['folga', 'ausencia', 'trabalha'])
})

test('o papel mostra até ao último dia no posto, dito dias depois e com a semana publicada; desfeita a saída, não falta nenhum', async () => {
  const ha = (dias: number) => somarDias(hoje(), -dias)
  const horario = '07:00–19:00'
  const jornada = { tipoJornada: '12x36', diaBase: ha(8), horaEntrada: '07:00', horaSaida: '19:00' }
  const fabio = { funcionarioId: 'fabio', postoId: 'doca', status: 'Ativo', noPostoDesde: ha(30), ...jornada } as const
  await guardar('postos/doca', { nome: 'Doca', clienteId: 'lago' })
  await guardar('funcionarios/fabio', { nome: 'Fábio', admissao: ha(30), status: 'Ativo' })
  await guardar('escalas/fabio', fabio)
  // With the base day eight days ago, these are exactly the days he works in the 12x36.
  for (const data of [8, 6, 4, 2, 0].map(ha)) {
    const turno = { funcionarioId: 'fabio', postoId: 'doca', data, horario, estado: 'publicado' }
    await guardar(`turnos/${idDoTurno('doca', data, 'fabio')}`, turno)
  }
  const letras = async () => (await quadro('doca', ha(8), hoje())).pessoas.map(({ celulas }) => celulas.join(' '))
  const lotacao: Lotacao = { ...fabio, id: 'fabio' }

  // The last day is five days ago, but the published shifts of 4, 2 and 0 days ago fall after it.
  // They must not bring him back into the grid.
  await encerrarLotacao(lotacao, [lotacao], true, ha(5))
  expect(await letras()).toEqual(['T F T F — — — — —'])
  await reabrirLotacao(lotacao, [lotacao])
  expect(await letras()).toEqual(['T F T F T F T F T'])
})

test('quem nunca chegou ao posto novo só esteve no de antes, até ao último dia; desfeita a saída, está nos dois', async () => {
  const ha = (dias: number) => somarDias(hoje(), -dias)
  const jornada = { tipoJornada: '12x36', diaBase: ha(10), horaEntrada: '07:00', horaSaida: '19:00' }
  const rita = { funcionarioId: 'rita', postoId: 'hall', postoNome: 'Hall', status: 'Ativo', ...jornada } as const
  for (const [id, nome] of Object.entries({ hall: 'Hall', garagem: 'Garagem' }))
    await guardar(`postos/${id}`, { nome, clienteId: id })
  await guardar('funcionarios/rita', { nome: 'Rita', admissao: ha(30), status: 'Ativo' })
  await guardar('escalas/rita', { ...rita, noPostoDesde: ha(30) })
  const ler = async () => ({ ...(await servidor.banco.ler<Lotacao>(`${RAIZ}/escalas/rita`))!, id: 'rita' })
  const nosPostos = async () => {
    const quadros = [await quadro('hall', ha(10), hoje()), await quadro('garagem', ha(10), hoje())]
    // Rows and change lines share one list, so an empty list means the post shows neither.
    return quadros.map(({ pessoas, mudancas }) => [...pessoas.map(({ celulas }) => celulas.join(' ')), ...mudancas])
  }

  const atual = await ler()
  await gravarLotacao('rita', { postoId: 'garagem', postoNome: 'Garagem' }, { troca: { atual, aPartirDe: ha(3) } })
  const mudou = diaEMes(ha(3))
  // Eleven cells, from 10 days ago to today. Hall keeps the seven up to 4 days ago and Garagem has
  // the four from 3 days ago, with the 12x36 rhythm unbroken across the move.
  const nosDois = [
    ['T F T F T F T — — — —', `${mudou} — Rita: transferido(a) daqui para Garagem`],
    ['— — — — — — — F T F T', `${mudou} — Rita: transferido(a) de Hall para cá`],
  ]
  expect(await nosPostos()).toEqual(nosDois)
  const mudada = await ler()
  // Six days ago comes before the transfer of three days ago, so Garagem loses her row and its
  // line. Hall reports the exit on the day after the last one, five days ago.
  await encerrarLotacao(mudada, [mudada], true, ha(6))
  expect(await nosPostos()).toEqual([['T F T F T — — — — — —', `${diaEMes(ha(5))} — Rita: saiu do posto`], []])
  await reabrirLotacao(mudada, [mudada])
  expect(await nosPostos()).toEqual(nosDois)
})
