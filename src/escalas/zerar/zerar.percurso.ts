/*
 * Drives the screens through one period without schedule: HR zeroes the schedule, registers a
 * return that cuts into a medical note, and at last cancels the entry, while an operations page
 * opened midway follows the changes. Records are seeded straight into the store, and the effects
 * are read back from the screens, the shifts, the occurrences and the voucher days. Each stage
 * starts from what the one before it left, so the order of the steps matters.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { documentoPorCaminho, lerDocumento } from '@nuvem/cliente/banco'
import type { Busca } from '@nuvem/servidor/banco'
import { expect } from '@playwright/test'
import { TRATAMENTO_PADRAO } from '@/beneficios/politica/ausencias'
import { diasDoBeneficio } from '@/beneficios/politica/dias'
import { calendarioDoPosto } from '@/data/calendario/calendarioDoPosto'
import type { Lotacao } from '../tipos'

// The clock stands on a Monday evening, so the working week of 23 to 27 November is already past
// and can show as absences.
percurso.use({ agora: '2026-11-30 18:00' })

const DELA = { filtros: [['funcionarioId', '==', 'lia']] } satisfies Busca

percurso(
  'o RH zera a escala pelo INSS e registra a volta; a operação não sabe o motivo',
  async ({ abrir, servidor, nuvemDe }) => {
    const { banco } = servidor.meios
    const caminho = `${RAIZ}/escalas/lotacao-lia`
    const pessoa = { funcionarioId: 'lia', postoId: 'adega' }
    await banco.gravar(`${RAIZ}/postos/adega`, { nome: 'Adega', clienteId: 'cliente-01' })
    await banco.gravar(`${RAIZ}/funcionarios/lia`, { nome: 'Lia Prado', status: 'Ativo', admissao: '2026-11-23' })
    await banco.gravar(caminho, {
      ...pessoa,
      status: 'Ativo',
      tipoJornada: '5x2',
      horaEntrada: '08:00',
      horaSaida: '17:00',
    })
    await banco.gravar(`${RAIZ}/turnos/amanha`, { ...pessoa, data: '2026-12-01', estado: 'publicado' })
    // This shift is marked avulso and must survive, while the one for 1 December has no origin and
    // goes with the schedule. That is why the notice below expects one shift removed and one kept.
    const cobertura = { data: '2026-12-05', estado: 'publicado', origem: 'avulso' }
    await banco.gravar(`${RAIZ}/turnos/cobertura`, { ...pessoa, ...cobertura })
    // Counts from the posting as stored at that moment, with no occurrences passed in. The number
    // therefore moves only with the schedule, and the medical note seeded later cannot change it.
    const diasDeVale = async () =>
      diasDoBeneficio({
        competencia: '2026-11',
        ficha: { admissao: '2026-11-23' },
        ferias: [],
        ocorrencias: [],
        calendario: calendarioDoPosto(null, null),
        modo: 'previsto',
        tratamento: TRATAMENTO_PADRAO,
        escala: await banco.ler<Lotacao>(caminho),
      }).vr

    const rh = await abrir('rh', '/app/funcionarios?ficha=lia&aba=frequencia')
    const aba = (name: string) => rh.getByRole('radio', { name }).click()
    const faltas = rh.getByRole('button', { name: /^2[3-7] de novembro de 2026, .*: falta/i })
    await expect(faltas).toHaveCount(5)
    // Admission on Monday the 23rd under 5x2 leaves the 23rd to the 27th and Monday the 30th: six
    // days.
    await expect.poll(diasDeVale).toBe(6)

    await aba('Escala zerada')
    await rh.getByRole('button', { name: 'Zerar a escala' }).click()
    await rh.getByLabel('Primeiro dia sem escala').fill('23/11/2026')
    await escolher(rh, 'Motivo', 'Afastamento pelo INSS — doença')
    await rh.getByLabel('Observação').fill('NB 123')
    await rh.getByRole('button', { name: 'Zerar a escala' }).click()
    await rh
      .getByText(/Escala de Lia zerada\..* 1 turno\(s\) já publicados.* 1 turno\(s\) avulsos .* continuam na Agenda/)
      .waitFor()
    await expect.poll(() => banco.ler(`${RAIZ}/turnos/amanha`)).toBeNull()
    await expect.poll(diasDeVale).toBe(0)
    await aba('Frequência')
    // Waits for a day of the calendar to be drawn first. A count of zero would also pass on a page
    // that has not loaded yet.
    await expect(rh.getByRole('button', { name: /^23 de novembro de 2026/ })).toBeVisible()
    await expect(faltas).toHaveCount(0)

    const operacional = await abrir('operacoes', '/app/postos')
    await operacional.getByRole('button', { name: 'Ver o colaborador de Adega' }).click()
    await expect(operacional.getByText('Escala zerada desde 23/11/2026', { exact: true })).toBeVisible()
    await expect(operacional.getByText('Colaborador · escala zerada · sem previsão de volta')).toBeVisible()
    // Reads with the operations user's own client, so the check covers the data that role receives
    // and not just what its page chooses to show.
    const recebido = await lerDocumento(documentoPorCaminho((await nuvemDe('operacoes')).banco, caminho))
    expect(recebido.data()).toMatchObject({ escalaZerada: [{ inicio: '2026-11-23' }] })
    expect(JSON.stringify(recebido.data())).not.toMatch(/inss|NB 123/)

    // The note covers the 26th to the 28th and the return is on the 27th, so the two overlap and
    // the form has to offer to trim the note.
    for (const data of ['2026-11-26', '2026-11-27', '2026-11-28']) {
      const doAtestado = { funcionarioId: 'lia', grupoId: 'g', data, status: 'Atestado' }
      await banco.gravar(`${RAIZ}/ocorrencias/${data}`, doAtestado)
      await banco.gravar(`${RAIZ}/ocorrencias_detalhe/${data}`, { ...doAtestado, motivo: 'atestado' })
    }
    await aba('Escala zerada')
    await rh.getByRole('button', { name: 'Registrar a volta' }).click()
    await rh.getByLabel('Volta ao trabalho em').fill('27/11/2026')
    const caixa = rh.getByLabel('O atestado vai até 28/11/2026: tirar dele os dias a partir de 27/11/2026')
    await expect(caixa).toBeChecked()
    await rh.getByRole('button', { name: 'Gravar a volta' }).click()
    await rh.getByText('a partir de 27/11/2026. Se o período já foi publicado, publique-o de novo.').waitFor()
    // The 27th and 28th are taken out of the note; only the 26th remains.
    await expect.poll(async () => (await banco.buscar(`${RAIZ}/ocorrencias`, DELA)).length).toBe(1)
    await expect(rh.getByText(/lançado por .* · volta registrada por /)).toBeVisible()
    await operacional.getByRole('radio', { name: 'Histórico' }).click()
    await expect(operacional.getByText('Escala zerada de 23/11/2026 a 26/11/2026', { exact: true })).toBeVisible()
    // With the return on the 27th, the working days left are the 27th and the 30th.
    await expect.poll(diasDeVale).toBe(2)
    await aba('Frequência')
    // The 27th is a working day again and its note is gone, so it counts as an absence; the 23rd
    // to the 26th stay without schedule.
    await expect(faltas).toHaveCount(1)

    await aba('Escala zerada')
    await rh.getByRole('button', { name: 'Cancelar lançamento' }).click()
    await rh.getByLabel('Por que cancelar?').fill('Era outra pessoa')
    await rh.getByRole('button', { name: 'Confirmar' }).click()
    // The operations page is not reloaded here, so the cancellation has to reach it by itself.
    await expect(operacional.getByText(/^desfeito por /)).toBeVisible()
    await expect.poll(diasDeVale).toBe(6)
  },
)
