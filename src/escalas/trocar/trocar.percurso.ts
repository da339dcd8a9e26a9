/*
 * Drives the schedule screens in a browser through two stories: a swap of days that is launched,
 * published and undone, then a move to another post that is launched and ended early. The steps
 * are checked against the text on the screen, the published shifts read straight from the database
 * and the letters on the board. They run in order on one page and one set of data, and the dialog
 * of the day has to be open whenever a person's line is read.
 */
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import type { Dia } from '@/data/calendario/dias'
import { folgaNaData } from '../jornada/jornadaPorData'
import { letrasNoQuadro, papelDoBotao } from '../relatorios/paraPercursos'
import type { Lotacao, Posto, Turno } from '../tipos'

// The clock starts on the Monday evening, so the three days below are still ahead and can be
// swapped.
percurso.use({ agora: '2026-11-30 18:00' })

const [TERCA, QUARTA, QUINTA] = ['2026-12-01', '2026-12-02', '2026-12-03'] as const

const abrirODia = (pagina: Page, postoId: string, dia: Dia) =>
  navegar(pagina, `/app/agenda-escala?dia=${postoId}|${dia}`)
/**
 * Looks only inside the open dialog, so the day has to be open first; a person taken off that day
 * has no line there.
 */
const linhaDe = (pagina: Page, { funcionarioNome: name }: Lotacao) =>
  pagina.getByRole('dialog').getByRole('listitem', { name })

async function agir(pagina: Page, { funcionarioNome }: Lotacao, acao: string) {
  await pagina.getByRole('button', { name: `Ações de ${funcionarioNome}` }).click()
  await pagina.getByRole('menuitem', { name: acao }).click()
}

async function voltarAtras(pagina: Page, aba: string, botao: string, confirmar: string) {
  await navegar(pagina, '/app/escalas')
  await pagina.getByRole('radio', { name: aba }).click()
  await pagina.getByRole('button', { name: botao }).click()
  await pagina.getByRole('dialog').getByLabel('Motivo').fill('Não precisou mais')
  await pagina.getByRole('dialog').getByRole('button', { name: confirmar }).click()
}

percurso(
  'dois vigilantes trocam e desfazem; um terceiro é remanejado e volta antes',
  async ({ abrir, servidor, irPara }) => {
    percurso.slow()
    const { banco } = servidor.meios
    const postos = (await banco.buscar(`${RAIZ}/postos`, {})) as Posto[]
    const escalas = (await banco.buscar(`${RAIZ}/escalas`, {})) as Lotacao[]
    // Queries the database again on each call, unlike postos and escalas, which are read once and
    // keep the lotações as they were before the swap.
    const turnos = async () =>
      (await banco.buscar(`${RAIZ}/turnos`, {
        filtros: [
          ['data', '>=', TERCA],
          ['data', '<=', QUINTA],
        ],
      })) as Turno[]
    // Gives sorted "date post" strings, so the comparison does not depend on the order in which
    // the database returns the shifts.
    const publicados = async ({ funcionarioId }: Lotacao) =>
      (await turnos()).flatMap(t => (t.funcionarioId === funcionarioId ? `${t.data} ${t.postoId}` : [])).sort()

    const [posto, destino] = ['Armazém B', 'Bastidores'].map(nome => postos.find(p => p.nome === nome)!) as [
      Posto,
      Posto,
    ]
    const equipe = escalas.filter(({ postoId }) => postoId === posto.id)
    // Ana and Caio both work on Tuesday. Bia is off that day and starts at the same hour as Ana,
    // so the two can swap without a difference in starting time.
    const [ana, caio] = equipe.filter(lotacao => !folgaNaData(lotacao, TERCA)) as [Lotacao, Lotacao]
    const bia = equipe.find(lotacao => folgaNaData(lotacao, TERCA) && lotacao.horaEntrada === ana.horaEntrada)!
    const aqui = (...dias: Dia[]) => dias.map(dia => `${dia} ${posto.id}`)
    const pagina = await abrir('operacoes', `/app/agenda-escala?dia=${posto.id}|${TERCA}`)
    // An empty cell becomes '·', so each of the three days keeps its place: '· T T' is blank on
    // Tuesday and filled on Wednesday and Thursday.
    const noQuadro = async ({ nome }: Posto, { funcionarioNome }: Lotacao) =>
      (await letrasNoQuadro(pagina, nome, funcionarioNome!, [TERCA, QUARTA, QUINTA]))
        .map(letra => letra || '·')
        .join(' ')
    expect(await publicados(ana)).toEqual(aqui(TERCA, QUINTA))

    await agir(pagina, ana, 'Trocar com colega')
    await pagina.getByRole('combobox', { name: 'Colega', exact: true }).click()
    await pagina.getByRole('option', { name: bia.funcionarioNome }).click()
    await escolher(pagina, 'Dia do colega que faz em troca', 'Qua, 02/12/2026')
    await pagina.getByLabel('Motivo da troca').fill('Consulta médica')
    await pagina.getByRole('button', { name: 'Lançar a troca' }).click()
    const lancada =
      /^Troca lançada: .* trocaram 01\/12 por 02\/12\. Se o período já foi publicado, publique-o de novo\.$/
    await expect(pagina.getByText(lancada)).toBeVisible()
    await expect(linhaDe(pagina, bia)).toContainText('não publicado')
    await expect(linhaDe(pagina, ana)).toBeHidden()
    // Launching takes the two swapped days out of what is published: Ana keeps only Thursday, and
    // Bia has nothing until the button below is pressed.
    await expect.poll(() => Promise.all([ana, bia].map(publicados))).toEqual([aqui(QUINTA), []])
    // The two shifts to publish are Ana's Wednesday and Bia's Tuesday.
    await pagina.getByRole('button', { name: 'Publicar', exact: true }).click()
    await expect(pagina.getByText('2 turno(s) publicados — a equipe já vê')).toBeVisible()
    await expect(pagina.getByText(lancada)).toBeHidden()
    expect(await Promise.all([ana, bia].map(publicados))).toEqual([aqui(QUARTA, QUINTA), aqui(TERCA)])
    // Cada leitura abre o sistema em duas abas novas: numa máquina ocupada, uma só passa do prazo de sempre.
    const quadro = (...de: [Posto, Lotacao][]) =>
      expect.poll(() => Promise.all(de.map(um => noQuadro(...um))), { timeout: 120_000 })
    await quadro([posto, ana], [posto, bia]).toEqual(['· T T', 'T · ·'])

    await voltarAtras(pagina, 'Trocas', `Desfazer a troca de ${ana.funcionarioNome}`, 'Desfazer a troca')
    await expect(pagina.getByText('Troca desfeita. Os dois dias voltaram à escala.')).toBeVisible()
    const papel = await papelDoBotao(pagina.getByRole('button', { name: 'Imprimir' }))
    await expect(papel.getByRole('row', { name: ana.funcionarioNome })).toContainText(
      /Desfeita por .*: Não precisou mais/,
    )
    await papel.close()
    await abrirODia(pagina, posto.id, TERCA)
    await expect(linhaDe(pagina, ana)).toContainText('não publicado')
    await expect(linhaDe(pagina, bia)).toBeHidden()
    await quadro([posto, ana], [posto, bia]).toEqual(['T · T', '· T ·'])

    await agir(pagina, caio, 'Remanejar para outro posto')
    await pagina.getByRole('combobox', { name: 'Posto de destino' }).click()
    await pagina.getByRole('option', { name: destino.nome }).click()
    await escolher(pagina, 'Motivo do remanejo', 'Cobrir férias')
    await pagina.getByRole('button', { name: 'Lançar o remanejo' }).click()
    await expect(pagina.getByText(/^Remanejo lançado: .* em 4 plantões, de 01\/12 a 07\/12/)).toBeVisible()
    await expect(linhaDe(pagina, caio)).toContainText(destino.nome)
    // There is no click on Publicar here: the move itself leaves the shifts published at the
    // destination. Four shifts from the 1st to the 7th are alternate days: 1, 3, 5 and 7 December.
    await expect.poll(() => publicados(caio)).toEqual([TERCA, QUINTA].map(dia => `${dia} ${destino.id}`))
    await quadro([posto, caio], [destino, caio]).toEqual(['C · C', 'C · C'])

    // At noon on Tuesday that day's shift already belongs to the destination, so the return counts
    // from Wednesday: Tuesday stays published there, and Thursday goes back to the origin,
    // unpublished.
    await irPara(`${TERCA} 12:00`)
    await voltarAtras(pagina, 'Remanejos', `Encerrar o remanejo de ${caio.funcionarioNome}`, 'Encerrar e voltar amanhã')
    await expect(pagina.getByText(`Remanejo encerrado: volta a ${posto.nome} em 02/12/2026`)).toBeVisible()
    await expect.poll(() => publicados(caio)).toEqual([`${TERCA} ${destino.id}`])
    await abrirODia(pagina, posto.id, QUINTA)
    await expect(linhaDe(pagina, caio)).toContainText('não publicado')
    await quadro([posto, caio], [destino, caio]).toEqual(['C · T', 'C · ·'])
  },
)
