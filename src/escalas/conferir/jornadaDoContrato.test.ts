/*
 * Runs conferirJornadas and atualizarJornada against the test database, from a stored record and
 * schedule to the updated contract data. The first test follows one person through two changes on
 * the same day; the second combines two posts and rules out a day job. Both share one server, so
 * each uses its own person and schedule ids.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { lerDocumentoAtual } from '@/data/gravacao/leituraAnterior'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { LotacaoGravada } from '../lotar/gravarLotacao'
import type { Jornada } from '../tipos'
import { atualizarJornada, conferirJornadas } from './jornadaDoContrato'

const { servidor } = await entrarNoAmbienteDeTeste('RH')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * Each case saves one schedule, so the first pending update is enough; null means nothing to
 * update.
 */
const jornadaAAtualizar = async (gravada: LotacaoGravada) => (await conferirJornadas([gravada])).aAtualizar[0] ?? null
const DE_DIA = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' }
const DE_NOITE = { tipoJornada: '12x36', horaEntrada: '19:00', horaSaida: '07:00' }

test('a jornada do contrato acompanha a escala, e duas mudanças no mesmo dia guardam a de antes', async () => {
  const jornada = { tpJornada: '4', qtdHrsSem: 40, horNoturno: false }
  await servidor.banco.gravar(`${RAIZ}/funcionarios/ana`, { nome: 'Ana', esocial: { jornada, categoria: '101' } })
  await servidor.banco.gravar(`${RAIZ}/escalas/l`, { funcionarioId: 'ana', postoId: 'p', ...DE_DIA })
  // The partial data is merged over the stored 08:00–17:00 schedule: still no night work and still
  // not 12x36, so nothing differs.
  expect(await jornadaAAtualizar({ escalaId: 'l', dados: { tipoJornada: '6x1' } })).toBeNull()
  // The same night hours would differ, but an inactive schedule does not count.
  expect(await jornadaAAtualizar({ escalaId: 'l', dados: { ...DE_NOITE, status: 'Inativo' } })).toBeNull()

  const paraANoite = (await jornadaAAtualizar({ escalaId: 'l', dados: DE_NOITE }))!
  expect(paraANoite.texto).toBe(
    'A jornada do eSocial na ficha (Horário fixo e folga fixa no domingo, 40 h, sem noturno) difere da escala (12x36, das 19:00 às 07:00, com noturno) — atualizar?',
  )
  expect(paraANoite.proposta).toMatchObject({ tpJornada: '2', qtdHrsSem: 42, horNoturno: true })
  expect(await atualizarJornada(paraANoite)).toBeNull()
  // Goes back to daytime on the same day, starting from the record that the previous line has just
  // saved.
  await atualizarJornada((await jornadaAAtualizar({ escalaId: 'l', dados: DE_DIA }))!)

  const ficha = (await lerDocumentoAtual('funcionarios', 'ana')) as Partial<Funcionario>
  // Leaving 12x36 removed the weekly hours, while tmpParc, set on the way in, remains.
  const nova = { tpJornada: '4', tmpParc: '0', horNoturno: false, dscJorn: 'Jornada 5x2, das 08:00 às 17:00' }
  expect(ficha.esocial).toEqual({ categoria: '101', jornada: nova })
  // A single entry is expected: its "antes" is the original 40-hour data, not the 12x36 state in
  // between.
  expect(ficha.vigenciasContratuais).toMatchObject([{ aPartirDe: hoje(), antes: { jornada }, muda: { jornada: nova } }])
})

test('a jornada do contrato é a de todos os postos, e nunca a de uma diária', async () => {
  const jornada = { tpJornada: '2', horNoturno: false }
  await servidor.banco.gravar(`${RAIZ}/funcionarios/bia`, { nome: 'Bia', esocial: { jornada } })
  const deManha = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '12:00', intervaloMin: 0 }
  await servidor.banco.gravar(`${RAIZ}/escalas/manha`, {
    funcionarioId: 'bia',
    postoId: 'p',
    status: 'Ativo',
    ...deManha,
  })
  const gravada = (dados: Jornada) =>
    jornadaAAtualizar({ escalaId: 'outra', dados: { funcionarioId: 'bia', postoId: 'q', ...dados } })
  // Four hours in the morning plus four at night, five days a week, make the 40 expected below.
  const aNoite = await gravada({ ...deManha, horaEntrada: '19:00', horaSaida: '23:00' })
  expect(aNoite).toMatchObject({ horasDaEscala: 40, proposta: { tpJornada: '4', horNoturno: true } })
  // A day job is filtered out before the comparison, even with hours that would otherwise count.
  expect(await gravada({ ...DE_NOITE, tipoJornada: 'Freelancer' })).toBeNull()
})
