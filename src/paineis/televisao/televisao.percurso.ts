/*
 * Two browser journeys for the wall TV. The first creates a panel in the admin screen, opens it
 * with the wall's login, and follows it through changes in the database and past midnight without
 * a reload. The second puts the whole card catalogue on one screen and opens it under two roles,
 * collecting whatever fails to load. Both change the database directly while the server runs, so
 * the expectations wait for the page to catch up.
 */
import { entradaDe } from '@ferramentas/base/entradas'
import { assentar } from '@ferramentas/percursos/assentar'
import { vigiar } from '@ferramentas/percursos/defeitos'
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import type { Chamado } from '@/campo/chamados/chamado'
import { LEITURAS_DOS_CARTOES } from '../cartoes/leituras'
import type { ConfigDoPainel, TelaDoPainelTv } from '../quadro/tipos'

percurso.use({ agora: '2026-11-30 18:00' })

/** O relógio da parede anda de minuto em minuto. */
const NO_PROXIMO_MINUTO = { timeout: 75_000 }

/**
 * One block across the full width, on screen for 5 seconds, the shortest time allowed, so the
 * rotation is quick to watch. Screen and block share the same id.
 */
const deUmBloco = (id: string, nome: string): TelaDoPainelTv => ({
  id,
  nome,
  segundos: 5,
  linhas: 3,
  layout: [{ id, x: 0, y: 0, w: 12, h: 3 }],
})
const TELAS = [
  deUmBloco('presenca-agora', 'Presença'),
  deUmBloco('chamados-abertos', 'Chamados'),
  deUmBloco('postos-incompletos', 'Postos'),
]

percurso(
  'a parede passa as telas que têm novidade, vê quem entra às 22h e vira o dia sozinha',
  async ({ abrir, servidor, irPara }) => {
    const { banco, rotinas } = servidor.meios
    const admin = await abrir('admin', '/app/layout-tv')
    // The company is chosen by its visible name, which is read from the database and not written
    // here.
    const empresa = (await banco.ler<{ nome: string }>(`${RAIZ}/empresas/${SERVICOS}`))!.nome
    await admin.getByRole('button', { name: 'Novo painel' }).click()
    await admin.getByRole('textbox', { name: 'Nome', exact: true }).fill('Guarita')
    await admin.getByRole('radio', { name: 'Operação do dia' }).check()
    await admin.getByRole('button', { name: 'Criar painel' }).click()
    await escolher(admin, 'Empresa', empresa)
    const bloco = (await admin.locator('[data-bloco="presenca-agora"]').boundingBox())!
    await admin.mouse.move(bloco.x + bloco.width / 2, bloco.y + bloco.height / 2)
    await admin.mouse.down()
    // Moves left by one block width, in steps, so that the page sees a drag and not a single jump.
    await admin.mouse.move(bloco.x - bloco.width / 2, bloco.y + bloco.height / 2, { steps: 4 })
    await admin.mouse.up()
    await admin.keyboard.press('Shift+ArrowRight')
    await admin.getByRole('button', { name: 'Salvar', exact: true }).click()
    // Waiting for the message matters: the record is read from the database right after, and must
    // already be there.
    await expect(admin.getByText('Televisões salvas.')).toBeVisible()
    await admin.close()
    const { paineisTv } = (await banco.ler<ConfigDoPainel>(`${RAIZ}/config/painel`))!
    // New panels go to the end of the list.
    const novo = paineisTv!.at(-1)!
    expect(novo).toMatchObject({ nome: 'Guarita', empresaId: SERVICOS })
    expect(novo.telas).toHaveLength(3)
    // x 0 comes from the drag and w 5 from Shift+ArrowRight, so both ways of arranging must have
    // reached the saved record.
    expect(novo.telas[0]!.layout).toContainEqual({ id: 'presenca-agora', x: 0, y: 0, w: 5, h: 3 })

    // Two minutes before the 22:00 shift, so that the presence count can be read before it starts.
    await irPara('2026-11-30 21:58')
    // É ela que diz de quem não há como saber se chegou: se só passasse depois de contados, saíam da conta a meio.
    await rotinas.rodar('alarmeDeFalta', 'demonstracao')
    const parede = await abrir('painel', '/')
    await expect(parede).toHaveURL(/\/tv$/)
    await parede.getByRole('link', { name: 'Guarita' }).click()
    await expect(parede.getByRole('heading', { level: 1 })).toHaveText(empresa)

    const chamados = await banco.buscar<Chamado>(`${RAIZ}/chamados`)
    const comStatus = (status: string) =>
      Promise.all(chamados.map(({ id }) => banco.atualizar(`${RAIZ}/chamados/${id}`, { status })))
    // With no open calls, "Chamados" has nothing to show and must leave the rotation.
    await comStatus('Concluído')
    // Swaps the new panel's screens for the three short ones while the wall is open; the other
    // panels go back as they were.
    await banco.atualizar(`${RAIZ}/config/painel`, {
      paineisTv: [...paineisTv!.slice(0, -1), { ...novo, telas: TELAS }],
    })
    const fita = (nome: string) => parede.getByRole('button', { name: nome, exact: true })
    await expect(fita('Chamados')).toHaveCount(0)
    // Seeing one current and then the other shows that the rotation moves on between the two that
    // remain.
    await expect(fita('Postos')).toHaveAttribute('aria-current', 'true')
    await expect(fita('Presença')).toHaveAttribute('aria-current', 'true')
    await comStatus('Aberto')
    await expect(fita('Chamados')).toHaveAttribute('aria-current', 'true')

    const cartao = parede.locator('[data-bloco="presenca-agora"]')
    // Reads "3/10" as [3, 10]. Without a match both become NaN, which equals no expected count, so
    // a poll goes on trying.
    const presenca = async () => {
      const [, bateram, esperados] = /(\d+)\/(\d+)/.exec((await cartao.textContent()) ?? '') ?? []
      return [Number(bateram), Number(esperados)]
    }
    await expect(cartao).toContainText(/\d+\/\d+/)
    // The baseline is taken before the new employee exists; the checks that follow are relative to
    // it.
    const [bateram, esperados] = (await presenca()) as [number, number]
    await banco.gravar(`${RAIZ}/funcionarios/da-noite`, {
      nome: 'Noêmia Sales',
      empresaId: SERVICOS,
      status: 'Ativo',
      admissao: '2020-01-01',
    })
    // The shift runs from 22:00 to 06:00, so it is still going when the date changes.
    await banco.gravar(`${RAIZ}/escalas/da-noite`, {
      funcionarioId: 'da-noite',
      postoId: 'posto-08',
      status: 'Ativo',
      tipoJornada: '7x0',
      horaEntrada: '22:00',
      horaSaida: '06:00',
    })
    await irPara('2026-11-30 22:01')
    // 01:00 UTC on 1 December is 22:00 on 30 November at UTC-3, the start of the shift.
    await banco.gravar(`${RAIZ}/pontos/da-noite`, {
      funcionarioId: 'da-noite',
      tipo: 'Entrada',
      data: '2026-12-01T01:00:00.000Z',
    })
    // One more clocked in and one more expected: the schedule and the punch both have to reach the
    // wall by themselves.
    await expect.poll(presenca).toEqual([bateram + 1, esperados + 1])

    // A mark on window is lost in a reload, so finding it after midnight proves that the same page
    // turned the day.
    await parede.evaluate(() => Object.assign(window, { mesmaPagina: true }))
    await irPara('2026-12-01 00:01')
    await expect(parede.getByText(/^Terça-feira, 01 de dezembro/)).toBeVisible(NO_PROXIMO_MINUTO)
    // Do dia que começou ainda não se espera ninguém: ficam os da noite, que continua.
    await expect.poll(async () => (await presenca())[1]).toBeLessThan(esperados)
    // Above zero, because the night shift still counts; a plain reset at midnight would also pass
    // the check before this one.
    expect((await presenca())[1]).toBeGreaterThan(0)
    expect(await parede.evaluate(() => 'mesmaPagina' in window)).toBe(true)
  },
)

percurso(
  'a parede lê tudo o que cada cartão do catálogo mostra, seja de quem for a entrada',
  async ({ abrir, servidor }) => {
    const { banco, contas } = servidor.meios
    const entrada = entradaDe(servidor, 'painel')
    const { uid } = (await contas.lerPorEmail('email' in entrada ? entrada.email : ''))!
    // Four cards to a row, each 3 wide and 1 high: the card at index 5 goes to x 3, y 1.
    const layout = Object.keys(LEITURAS_DOS_CARTOES).map((id, i) => ({
      id,
      x: (i % 4) * 3,
      y: Math.floor(i / 4),
      w: 3,
      h: 1,
    }))
    // 16 rows of four make room for 64 cards.
    const telas = [{ ...deUmBloco('tudo', 'Tudo'), linhas: 16, layout }]
    await banco.mesclar(`${RAIZ}/config/painel`, { paineisTv: [{ id: 'tudo', nome: 'Tudo', empresaId: '', telas }] })
    const defeitos: string[] = []
    // O que um dos dois não lê, lê o outro.
    for (const role of ['RH', 'Financeiro']) {
      // The role is changed before the page opens, so the whole load happens under it.
      await banco.atualizar(`${RAIZ}/usuarios/${uid}`, { role })
      // Starts on a blank page so that vigiar is already listening when /tv begins to load.
      const parede = await abrir('painel', 'about:blank')
      vigiar(parede, defeito => defeitos.push(`${role}: ${defeito}`))
      await parede.goto('/tv')
      // nth counts from 0, so at least 31 blocks must be there. Without this, a board that never
      // drew would show no defects.
      await expect(parede.locator('[data-bloco]').nth(30)).toBeAttached()
      if (!(await assentar(parede, 2000))) defeitos.push(`${role}: não acaba de carregar`)
      const semLer = parede.locator('[data-bloco]', { hasText: /não consegui|o seu acesso não inclui/i })
      defeitos.push(...(await semLer.allTextContents()))
      await parede.close()
    }
    // Checked after both roles, so one run lists the defects of the two.
    expect(defeitos).toEqual([])
  },
)
