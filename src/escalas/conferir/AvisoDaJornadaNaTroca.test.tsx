// @vitest-environment happy-dom

import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { lerAtorAtual } from '@/sessao/atual'
import { type ContextoDaPagina, ContextoDeQuemEntrou } from '@/sessao/contexto'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { anunciarLotacoes } from '../lotar/gravarLotacao'
import { aplicarLote, desfazerLote } from '../lotar/gravarLote'
import { cadastrosDeTeste, lotacaoDeTeste } from '../lotar/paraTestes'
import { planoDeDesfazerLote } from '../lotar/planoDeDesfazer'
import { planoDoLote } from '../lotar/planoDoLote'
import type { Lotacao, LoteDeEscala } from '../tipos'
import { AvisoDaJornadaNaTroca } from './AvisoDaJornadaNaTroca'

/**
 * Both tests share this environment and its database, so they use different people and escala ids.
 */
const { servidor } = await entrarNoAmbienteDeTeste('RH')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
afterEach(cleanup)

/** Com a pessoa já dentro: o que se grava antes disso, ninguém ouve. */
const abrirOAviso = () =>
  render(
    <ContextoDeQuemEntrou value={{ ator: lerAtorAtual() } as ContextoDaPagina}>
      <ProvedorDeAvisos>
        <AvisoDaJornadaNaTroca />
      </ProvedorDeAvisos>
    </ContextoDeQuemEntrou>,
  )

// Covers the single-person question: a proposed value, a refused answer and then a corrected one.
test('do 12x36 para a semana, pergunta as horas do contrato, e propõe as da escala', async () => {
  const jornada = { tpJornada: '2', qtdHrsSem: 42, horNoturno: false }
  await servidor.banco.gravar(`${RAIZ}/funcionarios/ana`, { nome: 'Ana', esocial: { jornada } })
  await servidor.banco.gravar(`${RAIZ}/escalas/l`, { funcionarioId: 'ana', postoId: 'p' })
  abrirOAviso()
  // The announced data has no funcionarioId; the escala stored above is what links l to ana.
  const dados = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:30', intervaloMin: 60 }
  anunciarLotacoes([{ escalaId: 'l', dados }])
  const campo = await screen.findByLabelText<HTMLInputElement>('Horas por semana')
  // From 08:00 to 17:30 less 60 minutes is 8.5 hours, and five days make 42.5, shown with a
  // decimal comma.
  expect(campo.value).toBe('42,5')
  const salvar = () => fireEvent.click(screen.getByRole('button', { name: 'Atualizar a jornada' }))
  // An empty answer is refused with a message and the question stays open, so the same field can
  // be corrected.
  fireEvent.change(campo, { target: { value: '' } })
  salvar()
  await screen.findByText('As horas por semana precisam ser um número entre 1 e 70.')
  fireEvent.change(campo, { target: { value: '40' } })
  salvar()
  await waitFor(async () => {
    const ficha = await servidor.banco.ler<Funcionario>(`${RAIZ}/funcionarios/ana`)
    // The typed 40 must win over the proposed 42.5, both in the current jornada and in the
    // contract history.
    expect(ficha?.esocial?.jornada).toMatchObject({ tpJornada: '4', qtdHrsSem: 40 })
    expect(ficha?.vigenciasContratuais).toMatchObject([{ muda: { jornada: { qtdHrsSem: 40 } } }])
  })
})

test('a equipe que um lote passa para a noite é perguntada uma vez só, e outra ao desfazê-lo', async () => {
  const equipe = ['bia', 'caio', 'davi']
  const deDia = { tpJornada: '2', qtdHrsSem: 42, horNoturno: false }
  // The day shift ends at 19:00, which agrees with horNoturno false on each ficha, so the starting
  // state holds nothing to ask about.
  const doze = { tipoJornada: '12x36', diaBase: hoje(), horaSaida: '19:00' }
  const escalas = equipe.map(id => lotacaoDeTeste(id, doze))
  // The id goes into the path and the remaining fields into the record, which is why deAgora has
  // to put it back.
  for (const { id, ...dados } of escalas) {
    await servidor.banco.gravar(`${RAIZ}/escalas/${id}`, dados)
    await servidor.banco.gravar(`${RAIZ}/funcionarios/${id}`, { nome: id, esocial: { jornada: deDia } })
  }
  abrirOAviso()
  // Reads the night flag of the three fichas from the database, in the order of equipe.
  const noturnos = () =>
    Promise.all(
      equipe.map(async id => (await servidor.banco.ler<Funcionario>(`${RAIZ}/funcionarios/${id}`))?.esocial?.jornada),
    ).then(jornadas => jornadas.map(jornada => jornada?.horNoturno))
  // One pass through the group question: wait for it, check the names, confirm, and wait for the
  // three fichas to change. The last wait sees the notice go, so that the next pass cannot match
  // the old one.
  async function atualizarTodas(passamA: boolean) {
    await screen.findByText(/^A escala de 3 pessoas mudou, e a jornada do eSocial/)
    screen.getByText('bia, caio e davi')
    fireEvent.click(screen.getByRole('button', { name: 'Atualizar as 3' }))
    await waitFor(async () => expect(await noturnos()).toEqual(equipe.map(() => passamA)))
    await waitFor(() => expect(screen.queryByText(/^A escala de/)).toBeNull())
  }

  // The new shift runs from 19:00 to 07:00 of the next day, still twelve hours but now at night.
  const mudanca = { horario: { entrada: '19:00', saida: '07:00' }, aPartirDe: hoje() }
  const cadastros = cadastrosDeTeste(escalas)
  const pedido = { ids: new Set(equipe), mudanca, cadastros, hoje: hoje(), mesAnteriorAberto: () => true }
  // The plan is computed from the same pedido that is applied, so both see the same escalas and
  // dates.
  const { lote } = (await aplicarLote(pedido, planoDoLote(pedido), 'passam à noite')) as { lote: LoteDeEscala }
  await atualizarTodas(true)

  // Undoing has to be planned on the escalas as the lote left them, so they are read again instead
  // of reusing the initial list.
  const deAgora = async () => {
    const agora = equipe.map(async id => ({ ...(await servidor.banco.ler<Lotacao>(`${RAIZ}/escalas/${id}`))!, id }))
    return cadastrosDeTeste(await Promise.all(agora))
  }
  async function desfazer(lote: LoteDeEscala) {
    const cadastros = await deAgora()
    await desfazerLote({ lote, cadastros, hoje: hoje() }, planoDeDesfazerLote(lote, cadastros, hoje()))
  }
  await desfazer(lote)
  // Undoing also changes the escalas, while the fichas still say night after the first
  // confirmation, so the team is asked again, now in the other direction.
  await atualizarTodas(false)

  // Desfeito antes de alguém responder, já não há o que atualizar: a noite iria ao governo.
  const outraVez = { ...pedido, cadastros: await deAgora() }
  // The fichas say day again at this point, so the second lote brings the question back; this time
  // nobody answers it.
  const { lote: engano } = (await aplicarLote(outraVez, planoDoLote(outraVez), 'engano')) as { lote: LoteDeEscala }
  await screen.findByText(/^A escala de 3 pessoas mudou/)
  await desfazer(engano)
  // With the escalas back on the day shift they agree with the untouched fichas, so the waiting
  // question must vanish by itself.
  await waitFor(() => expect(screen.queryByText(/^A escala de/)).toBeNull())
})
