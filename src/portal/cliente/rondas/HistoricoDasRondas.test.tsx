// @vitest-environment happy-dom
import { render, screen, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { HistoricoDasRondas } from './HistoricoDasRondas'

const { servidor } = await entrarNoAmbienteDeTeste('Cliente')

// Of the five scheduled times only three give rows. 14:00 has an explanation still pending and
// 16:00 has neither a round nor an explanation, so both must stay out.
test('o cliente lê por que uma ronda não se fez, ou ficou a meio, e não o que ainda se apura', async () => {
  const daqui = { clienteId: 'cliente-1', postoId: 'p1' }
  const checkpoints = ['a', 'b'].map((id, i) => ({ id, nome: id, lat: -22, lng: -43, raioM: 30, ordem: i + 1 }))
  const horarios = ['08:00', '10:00', '12:00', '14:00', '16:00']
  // dados is spread last, so each record can replace the shared defaults.
  const guardar = (caminho: string, dados: object) =>
    servidor.banco.gravar(`orgs/alfa/${caminho}`, { rondaId: 'r', rondaNome: 'Perímetro', ...daqui, ...dados })
  await guardar('rondas/r', { nome: 'Perímetro', horarios, checkpoints })
  // pontos drives the whole record: 2 gives a concluded round without justification, 1 gives an
  // incomplete one with 'Choveu'. The round ends at minute 50 of its starting hour, so 12:30 ends
  // at 12:50. The explicit -03:00 keeps the instants independent of the machine's time zone.
  const feita = (id: string, hora: string, pontos: number) =>
    guardar(`rondas_execucoes/${id}`, {
      data: '2024-03-04',
      iniciadaEm: new Date(`2024-03-04T${hora}:00-03:00`).toISOString(),
      finalizadaEm: new Date(`2024-03-04T${hora.slice(0, 2)}:50:00-03:00`).toISOString(),
      status: pontos === 2 ? 'concluida' : 'incompleta',
      totalCheckpoints: 2,
      passagens: checkpoints.slice(0, pontos).map(({ id: checkpointId }) => ({ checkpointId })),
      justificativa: pontos === 2 ? null : 'Choveu',
    })
  await feita('a-meio', '10:00', 1)
  // Às 12:20 explicou-se que faltava, e às 12:30 alguém a fez.
  await feita('tarde', '12:30', 2)
  const explicar = (hora: string, motivo: string, resto: object = {}) =>
    guardar(`rondas_justificativas/r_2024-03-04_${hora.replace(':', '')}`, {
      ...{ data: '2024-03-04', hora, tipo: 'nao_iniciada', motivo, detalhe: null, pendente: false, execId: null },
      ...resto,
    })
  await explicar('08:00', 'Sem efetivo no horário', { detalhe: 'Faltaram dois' })
  // execId ties this reason to the round 'a-meio', so it must show inside that row and not add one
  // of its own.
  await explicar('10:00', 'Chuva forte / risco', { tipo: 'incompleta', execId: 'a-meio' })
  await explicar('12:00', 'Celular sem bateria')
  await explicar('14:00', 'EMERGÊNCIA — justifico depois', { pendente: true })

  const periodo = { de: '2024-03-01', ate: '2024-03-04' }
  const noPosto = (postoId: string) => (
    <AuthProvider>
      <HistoricoDasRondas clienteId="cliente-1" postoId={postoId} periodo={periodo} agora={Date.now()} />
    </AuthProvider>
  )
  const { container, rerender } = render(noPosto('p1'))
  // textContent joins neighbouring elements without a space, which is why the expected texts run
  // together, as in "ChoveuChuva forte".
  const escritas = () => [...container.querySelectorAll('[aria-posinset]')].map(({ textContent }) => textContent)
  await waitFor(() => expect(escritas()).toHaveLength(3))
  const linhas = escritas()
  expect(linhas[0]).toMatch(/12:30.*Concluída/)
  // The 12:00 excuse gives way to the round done at 12:30.
  expect(linhas[0]).not.toContain('bateria')
  expect(linhas[1]).toMatch(/10:00.*ChoveuChuva forte \/ risco.*Incompleta/)
  expect(linhas[2]).toBe('Perímetro04/03/2024 · 08:00Sem efetivo no horário — Faltaram doisNão realizada')

  // Nothing is awaited after this: postoId takes no part in the queries, it only filters what was
  // already read.
  rerender(noPosto('outro'))
  expect(screen.getByText('Nenhuma ronda neste período')).toBeTruthy()
})
