/*
 * Two journeys through the browser. In the first, an admin adapts a ready-made template and
 * publishes it, and someone from HR issues it to three people of two companies; the template then
 * changes, and an issued document must stay as it was. In the second, text is typed while a new
 * template is still being saved, and it must survive both on the page and in the database.
 */
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { formatarCnpj } from '@/data/texto/documento'
import type { ModeloGuardado } from './modelo'

const NOME = 'Declaração para a escola'

/**
 * Takes the promise of the popup, because the wait has to begin before the click that opens it.
 * The first sheet must be visible before reading: allInnerTexts does not wait and would return an
 * empty list on a page still loading.
 */
const folhasDoPapel = async (papel: Promise<Page>): Promise<string[]> => {
  const pagina = await papel
  await expect(pagina.locator('.folha').first()).toBeVisible()
  return pagina.locator('.folha').allInnerTexts()
}

percurso(
  'um modelo pronto ganha uma pergunta e um bloco com condição, e sai numerado para gente de duas empresas',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const fichas = (await banco.buscar<Funcionario>(`${RAIZ}/funcionarios`, {})).filter(f => f.status === 'Ativo')
    // Two people from the company of the first active record, and below one from another company,
    // so the papers must show two different CNPJs.
    const [ana, bia] = fichas.filter(({ empresaId }) => empresaId === fichas[0]!.empresaId)
    const daOutra = fichas.find(({ empresaId }) => empresaId !== ana!.empresaId)
    const escolhidas = [ana!, bia!, daOutra!]
    // Bia alone is left without an RG, which brings up the warning about filling in by pen and the
    // request for a reason further on.
    for (const { id } of escolhidas)
      await banco.atualizar(`${RAIZ}/funcionarios/${id}`, { rg: id === bia!.id ? '' : '1' })

    const admin = await abrir('admin', '/app/modelos-documentos?aba=prontos')
    const pronto = admin.getByRole('listitem').filter({ hasText: 'Declaração de vínculo empregatício' })
    await pronto.getByRole('button', { name: 'Usar este' }).click()
    await admin.getByLabel('Nome do modelo').fill(NOME)
    await admin.getByRole('radio', { name: 'Perguntar ao emitir' }).click()
    await admin.getByRole('button', { name: 'Acrescentar pergunta' }).click()
    await admin.getByLabel('Pergunta', { exact: true }).fill('Finalidade')
    await admin.getByText('Obrigatório', { exact: true }).click()

    await admin.getByRole('button', { name: 'Acrescentar bloco', exact: true }).click()
    await admin.getByRole('button', { name: 'Texto', exact: true }).click()
    // Several text blocks share the name "Texto"; data-marcado narrows it to the block just added.
    // A locator is resolved again at each use, so the fill near the end also goes to the block
    // marked at that moment.
    const texto = admin.locator('[data-marcado]').getByRole('textbox', { name: 'Texto' })
    await texto.click()
    // The slash with part of a name opens the field suggestions, and Enter accepts one. The editor
    // then shows the question's label.
    await admin.keyboard.type('Serve para /finalid')
    await admin.keyboard.press('Enter')
    await expect(texto).toContainText('Serve para Finalidade')
    // From here the block depends on an answer to "Finalidade". One is given when issuing, so its
    // text is expected on all three papers.
    await escolher(admin, 'Quando este bloco sai', 'Finalidade')
    await texto.click()
    await admin.keyboard.press('Control+End')
    // A field that does not exist must stop the publication, counted as one point. A single undo
    // has to remove it, and then the same button publishes.
    await admin.keyboard.type(' {{colaborador.apelido}}')
    await admin.getByRole('button', { name: 'Publicar' }).click()
    await expect(admin.getByText('Há 1 ponto a corrigir antes de gravar. Veja a lista acima da folha.')).toBeVisible()
    await expect(admin.getByText('Campo "colaborador.apelido" não existe')).toBeVisible()
    await admin.getByRole('button', { name: 'Desfazer' }).click()
    await admin.getByRole('button', { name: 'Publicar' }).click()
    await expect(admin.getByText('Modelo publicado. Já pode ser emitido.')).toBeVisible()

    const rh = await abrir('rh', '/app/modelos-documentos')
    await rh.getByRole('button', { name: `Emitir ${NOME}` }).click()
    const janela = rh.getByRole('dialog')
    // Each search replaces the one before, yet the people already ticked must stay chosen: the
    // button ends up saying "Emitir 3".
    for (const { nome } of escolhidas) {
      await janela.getByLabel('Buscar', { exact: true }).fill(nome)
      // A lista se refaz um instante depois da última letra.
      await expect(janela.getByRole('checkbox')).toHaveCount(1)
      await janela.getByText(nome, { exact: true }).click()
    }
    await janela.getByLabel('Finalidade').fill('a matrícula')
    await janela.getByRole('button', { name: 'Emitir 3' }).click()
    await expect(rh.getByText(/preencher à caneta: Colaborador: RG\./)).toBeVisible()
    await rh.getByLabel('Motivo').fill('Ela traz o RG amanhã')
    // Waiting starts before the click, as a popup opened earlier than the wait would be missed.
    const papel = rh.waitForEvent('popup')
    await rh.getByRole('button', { name: 'Emitir assim' }).click()
    // These numbers assume that the test data leaves the count at 60.
    await expect(rh.getByText('3 documentos emitidos, do nº 61 ao 63.')).toBeVisible()

    const folhas = await folhasDoPapel(papel)
    expect(folhas).toHaveLength(3)
    const empresas = new Map((await banco.buscar<Empresa>(`${RAIZ}/empresas`, {})).map(e => [e.id, e]))
    for (const { nome, empresaId } of escolhidas) {
      // Looked up by the person's name, so the check does not depend on the order of the sheets.
      const folha = folhas.find(conteudo => conteudo.includes(nome))
      expect(folha).toContain(`CNPJ ${formatarCnpj(empresas.get(empresaId!)!.cnpj)}`)
      expect(folha).toContain('Serve para a matrícula')
    }

    await texto.fill('Outro texto')
    await admin.getByRole('button', { name: 'Publicar' }).click()
    // The message from the first publication may still be on the page; last() avoids a failure
    // from two matches.
    await expect(admin.getByText('Modelo publicado. Já pode ser emitido.').last()).toBeVisible()
    await navegar(rh, '/app/modelos-documentos')
    await rh.getByRole('button', { name: `Mais ações de ${NOME}` }).click()
    await rh.getByRole('menuitem', { name: 'Documentos emitidos' }).click()
    const deNovo = rh.waitForEvent('popup')
    await rh.getByRole('button', { name: 'Abrir o nº 62' }).click()
    // Numbers 61, 62 and 63 are sheets 0, 1 and 2. Number 62 must reopen with the text it was
    // issued with, not with "Outro texto".
    expect(await folhasDoPapel(deNovo)).toEqual([folhas[1]])
  },
)

percurso('o que se escreve enquanto um modelo novo se grava fica na folha', async ({ abrir, servidor }) => {
  const admin = await abrir('admin', '/app/modelos-documentos?modelo=novo')
  await admin.getByLabel('Nome do modelo').fill('Aviso')
  await admin.getByRole('button', { name: 'Acrescentar bloco', exact: true }).click()
  const escolha = admin.waitForEvent('filechooser')
  await admin.getByRole('button', { name: 'Imagem', exact: true }).click()
  // Name and type say PNG but the bytes are not an image, so the refusal has to come from reading
  // the content.
  await (await escolha).setFiles({ name: 'foto.png', mimeType: 'image/png', buffer: Buffer.from('não é') })
  await expect(admin.getByText('Não consegui ler esta imagem.')).toBeVisible()

  const texto = admin.getByRole('textbox', { name: 'Texto' }).first()
  await texto.fill('Antes')
  const gravar = admin.getByRole('button', { name: 'Gravar rascunho' })
  // No mesmo instante do clique: a resposta do servidor ainda não pode ter chegado.
  await gravar.evaluate((botao: HTMLButtonElement) => {
    botao.click()
    document.querySelector<HTMLElement>('[role=textbox][aria-label=Texto]')!.focus()
    // Inserts at the cursor and fires the input event, as typing does; the editor would not hear
    // of a direct change to the DOM in the same way.
    document.execCommand('insertText', false, 'Depois, ')
  })
  await expect(admin.getByText('Rascunho gravado.')).toBeVisible()
  // Once saved, the address must stop saying "novo", so that the next save goes to the same
  // record.
  await expect(admin).not.toHaveURL(/modelo=novo/)
  await expect(texto).toContainText('Depois')
  await gravar.click()
  // Repeats the query until the second save arrives. It expects no other template called "Aviso",
  // version 2 after two saves, and the words typed during the first one.
  await expect
    .poll(async () => {
      const [guardado, ...outros] = await servidor.meios.banco.buscar<ModeloGuardado>(`${RAIZ}/modelos_documentos`, {
        filtros: [['nome', '==', 'Aviso']],
      })
      return [outros.length, guardado?.versao, JSON.stringify(guardado?.blocos).includes('Depois')]
    })
    .toEqual([0, 2, true])
})
