/*
 * Drives one browser session of the central through a whole mission against a prepared database.
 * Two employee records are altered first, so that one person is blocked and the other needs a
 * release; the mission is then created, the release is signed and a panic event is answered. The
 * steps build on each other: the id read from the URL after saving is what finds the stored
 * document and ties the event to the mission.
 */
import { escolher, riscar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Locator, type Page } from '@playwright/test'
import type { Funcionario } from '@/cadastro/tipos'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import type { Escolta } from './tipos'

percurso.describe.configure({ timeout: 180_000 })

/**
 * The name is matched exactly because Playwright otherwise accepts substrings, and 'Liberar' would
 * also find 'Liberar em emergência'.
 */
const botao = (onde: Page | Locator, name: string) => onde.getByRole('button', { name, exact: true })

percurso(
  'a central não escala quem tem a CNV vencida, libera com um termo quem não a tem na ficha, e ouve o pânico na hora',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    // Counted from the server's clock, so the departure stays three days ahead of the day the
    // application believes it is.
    const saida = somarDias(diaNoFuso(servidor.agora()), 3)
    // Keeps people still employed whose course outlasts the departure, so the CNV set below is
    // what decides. A missing course date becomes '' and compares below any day, which leaves that
    // person out.
    const comCurso = (await banco.buscar<Funcionario>(`${RAIZ}/funcionarios`)).filter(
      ({ cursoEscoltaValidade = '', desligamentoEm }) => cursoEscoltaValidade > saida && !desligamentoEm,
    )
    const [vencida, semData] = comCurso
    await banco.atualizar(`${RAIZ}/funcionarios/${vencida!.id}`, { cnvValidade: '2026-11-03' })
    // An empty date means no validity on file, which can be released; the expired one above cannot
    // even be selected.
    await banco.atualizar(`${RAIZ}/funcionarios/${semData!.id}`, { cnvValidade: '' })

    const central = await abrir('operacoes', '/app/escoltas')
    await botao(central, 'Nova missão').click()
    const editor = central.getByRole('dialog')
    await escolher(central, 'Cliente', 'Porto Norte Logística S.A.')
    await editor.getByLabel('O que vai ser escoltado').fill('Eletrônicos')
    await editor.getByLabel('Dia da saída').fill(diaBr(saida))
    await editor.getByLabel('Hora da saída').fill('2200')
    await editor.getByRole('combobox', { name: 'Veículo' }).click()
    await central.getByRole('option').nth(2).click()
    const pessoa = editor.getByRole('group', { name: 'Viatura 1, pessoa 2' }).getByRole('combobox', { name: 'Pessoa' })
    await pessoa.click()
    const travada = central.getByRole('option', { name: `${vencida!.nome} — CNV vencida em 03/11/2026` })
    await expect(travada).toBeDisabled()
    await central.getByRole('option', { name: new RegExp(`^${semData!.nome} — .*precisa de liberação`) }).click()
    await botao(editor, 'Salvar missão').click()

    // The year may vary but the sequence 0006 is fixed, so this depends on the missions already in
    // the starting data.
    await expect(central.getByRole('heading', { name: /^ESC-\d{4}-0006/ })).toBeVisible()
    const falta = central.getByRole('listitem').filter({ hasText: `${semData!.nome}: CNV sem validade na ficha.` })
    await botao(falta, 'Liberar em emergência').click()
    const termo = central.getByRole('dialog')
    await termo.getByLabel('Justificativa').fill('O cliente pediu a escolta para hoje à noite')
    await termo.getByText('Li o termo e assumo a responsabilidade').click()
    await botao(termo, 'Liberar').click()
    // The first attempt is made unsigned on purpose: the term must stay open and say what is
    // missing.
    await expect(termo.getByText('Assine na tela.')).toBeVisible()
    await botao(termo, 'Assinar').click()
    await riscar(central.getByLabel('Quadro para assinar'))
    await botao(central, 'Usar esta assinatura').click()
    await botao(termo, 'Liberar').click()
    await expect(falta).toBeHidden()
    await expect(central.getByText('Liberações de emergência (1)')).toBeVisible()

    const id = new URL(central.url()).searchParams.get('missao')!
    // Polls because the screen may change before the document does; only the listed fields are
    // compared.
    await expect
      .poll(() => banco.ler<Escolta>(`${RAIZ}/escoltas/${id}`))
      .toMatchObject({ liberacoes: [{ funcionarioId: semData!.id, chaves: ['cnv'], porNome: 'Marcelo Brito' }] })
    const evento = { escoltaId: id, tipo: 'panico', uid: 'u', nome: semData!.nome, em: new Date(servidor.agora()) }
    // Written straight to the database, with no phone session involved, so the alert must reach
    // the page already open.
    await banco.gravar(`${RAIZ}/escoltas_eventos/panico`, { ...evento, em: evento.em.toISOString() })
    const alerta = central.getByLabel('Alertas abertos').filter({ hasText: `${semData!.nome} acionou o pânico.` })
    await botao(alerta, 'Assumi').click()
    await expect(alerta).toContainText('Assumido por Marcelo Brito')
  },
)
