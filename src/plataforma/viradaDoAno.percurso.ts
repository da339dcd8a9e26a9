/*
 * Keeps an employee's page open across New Year and checks that it still receives changes made by
 * others. One write comes before the time jump and one after it, both to the same record.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { atualizarDocumento, documentoPorCaminho, horaDoServidor } from '@nuvem/cliente/banco'
import { expect } from '@playwright/test'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'

percurso.use({ agora: '2026-12-31 23:30' })

percurso(
  'a tela aberta atravessa a virada do ano, com a sessão vencida',
  async ({ abrir, servidor, nuvemDe, irPara }) => {
    const ficha = `${RAIZ}/funcionarios/pessoa-060`
    const rh = await abrir('rh', '/app/funcionarios?ficha=pessoa-060')
    // Reads the browser's own clock, not that of the test process.
    const hojeNaPagina = async () => diaNoFuso(await rh.evaluate(() => Date.now()))
    await servidor.meios.banco.atualizar(ficha, { nome: 'Gravada na Véspera' })
    // Waiting for this value proves that the page was receiving live changes before the jump.
    await expect(rh.getByLabel(/^Nome completo/)).toHaveValue('Gravada na Véspera')
    expect(await hojeNaPagina()).toBe('2026-12-31')

    await irPara('2027-01-01 08:00')
    const { banco } = await nuvemDe('admin')
    await atualizarDocumento(documentoPorCaminho(banco, ...ficha.split('/')), {
      nome: 'Gravada no Ano Novo',
      atualizadoEm: horaDoServidor(),
    })
    await expect(rh.getByLabel(/^Nome completo/)).toHaveValue('Gravada no Ano Novo')
    const gravada = await servidor.meios.banco.ler<{ atualizadoEm: unknown }>(ficha)
    // The first day comes from the time the server stamped on the write, the second from the page,
    // and both must have crossed the year.
    expect([diaNoFuso(paraMs(gravada?.atualizadoEm)), await hojeNaPagina()]).toEqual(['2027-01-01', '2027-01-01'])
  },
)
