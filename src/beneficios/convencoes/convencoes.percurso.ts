/*
 * Browser journeys over the conventions screen, from draft to activation, and over what each
 * change does to a person's benefits. The small helpers act on whichever dialog is open, and the
 * journeys chain them in the order a user would: open a card, fill in, save, check, activate.
 * Results are confirmed on a second page left open, on the cards, or by reading the saved policies
 * from the test database.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { envelhecer } from '@ferramentas/percursos/navegadorAntigo'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { pdfDeExemplo } from '@/data/demonstracao/pdf'
import { escolherPolitica } from '../politica/escolha'
import type { PoliticaBeneficio } from '../tipos'
import { TEXTO_DE_CONVENCAO } from './paraTestes'

// The clock is fixed because the third journey changes a value from the start of this same month,
// whose order has already been bought.
percurso.use({ agora: '2026-11-30 18:00' })

const TELA = '/app/beneficios-convencoes'
const FICHA = '/app/funcionarios?ficha=pessoa-043&aba=beneficios'

const janela = (pagina: Page) => pagina.getByRole('dialog')
/**
 * The exact name matters: "Gravar" would otherwise also match "Gravar versão nova".
 */
const botao = (pagina: Page, name: string) => janela(pagina).getByRole('button', { name, exact: true })
const noCartao = (pagina: Page, cartao: string, name: string) =>
  pagina.getByRole('article', { name: cartao }).getByRole('button', { name, exact: true }).click()

/**
 * Waiting for the dialog to vanish proves the save was accepted, and keeps the next step from
 * acting while the old dialog is still open.
 */
async function gravar(pagina: Page, name = 'Gravar') {
  await botao(pagina, name).click()
  await expect(janela(pagina)).toHaveCount(0)
}

/**
 * Opens the check and ticks the box, but leaves activation to the caller, since one journey needs
 * to see the button still disabled after the tick.
 */
async function conferir(pagina: Page, cartao: string) {
  await noCartao(pagina, cartao, 'Conferir e ativar')
  await janela(pagina).getByText('Conferi cada valor').click()
}

percurso('o rascunho da tabela só se ativa com as cláusulas, e então dá o vale do vigilante', async ({ abrir }) => {
  const RASCUNHO = 'Vigilância patrimonial — RJ 2026'
  // The employee page is opened at the start and never reloaded, so the last assertion also proves
  // that an activation reaches a page already open.
  const [rh, ficha] = await Promise.all([abrir('rh', TELA), abrir('rh', FICHA)])
  await escolher(rh, 'Convenção da tabela', 'Acordo de exemplo — Vigilância, de 30/06/2026 a 30/06/2028')
  await rh.getByRole('button', { name: 'Criar rascunho' }).click()
  await janela(rh).getByText('Atalaia do Porto').click()
  await gravar(rh)
  await conferir(rh, RASCUNHO)
  await expect(janela(rh)).toContainText('escreva a cláusula do valor (está "cláusula a conferir")')
  await expect(botao(rh, 'Ativar')).toBeDisabled()
  await botao(rh, 'Cancelar').click()

  await noCartao(rh, RASCUNHO, 'Editar')
  // The exact match keeps out longer labels that begin with the same words.
  await janela(rh).getByLabel('Cláusula do valor', { exact: true }).fill('cláusula 21')
  await janela(rh).getByLabel('Cláusula do desconto').fill('cláusula 22')
  await gravar(rh)
  await conferir(rh, RASCUNHO)
  await gravar(rh, 'Ativar')
  // In these patterns \s also accepts the no-break space that currency formatting may put after
  // "R$".
  await expect(ficha.getByRole('main')).toContainText(/× R\$\s39,00 = R\$\s[\d.,]+ \(cláusula 21\)/)
})

percurso('o PDF lido vira rascunho que diz o que faltou; o digitalizado não muda nada', async ({ abrir }) => {
  // Nenhum Safari de hoje percorre sozinho o texto que o leitor de PDF lhe dá.
  const rh = await abrir('rh', 'about:blank')
  // The browser is changed while the page is still blank, so the application loads with the older
  // behaviour already in place.
  await envelhecer(rh)
  await rh.goto(TELA)
  const enviar = (linhas: string[]) =>
    rh
      .getByLabel('PDF da convenção')
      .setInputFiles({ name: 'cct.pdf', mimeType: 'application/pdf', buffer: Buffer.from(pdfDeExemplo(linhas)) })
  // With no lines the PDF has no text to read, like a scanned one, and must end in an error
  // message. The next upload shows that the screen still works after that failure.
  await enviar([])
  await rh.getByText(/Não consegui ler o PDF: .*digitalizada/).waitFor()
  await enviar(TEXTO_DE_CONVENCAO)
  await expect(janela(rh)).toContainText('O leitor não achou no PDF: o desconto do vale-transporte.')
  await botao(rh, 'Cancelar').click()
  await expect(rh.getByRole('article', { name: '(rascunho)' })).toHaveCount(2)
  await expect(rh.getByRole('article', { name: 'Macaé' })).toContainText(/37,85 PDF\(origem: lido do PDF "cct.pdf"/)
})

percurso(
  'o aumento num mês já comprado pede ciência, e o acordo só muda a sua empresa',
  async ({ abrir, servidor }) => {
    const CONVENCAO = 'Convenção de exemplo — Vigilância'
    const ACORDO = 'Acordo coletivo — Atalaia'
    const rh = await abrir('rh', TELA)
    // A locator is resolved again at each use, so this one serves the convention's dialog now and
    // the agreement's dialog later.
    const valor = janela(rh).getByLabel('Valor', { exact: true })
    await noCartao(rh, CONVENCAO, 'Editar')
    await valor.fill('40,00')
    await janela(rh).getByLabel('A mudança vale a partir de').fill('01/11/2026')
    await expect(janela(rh)).toContainText(/O pedido de VR de 11\/2026 .* foi comprado a R\$\s36,50/)
    // The first attempt must be refused, since a bought order is affected. Only after the
    // acknowledgement does the same button save.
    await botao(rh, 'Gravar versão nova').click()
    await rh.getByText('Marque "estou ciente" para gravar mesmo assim.').waitFor()
    await janela(rh).getByText('Estou ciente').click()
    await gravar(rh, 'Gravar versão nova')

    await noCartao(rh, CONVENCAO, 'Acordo de empresa')
    await janela(rh).getByText('Atalaia do Porto').click()
    await botao(rh, 'Criar rascunho do acordo').click()
    await valor.fill('45,00')
    await gravar(rh)
    await conferir(rh, ACORDO)
    await gravar(rh, 'Ativar')

    const dp = await servidor.meios.banco.ler<{ politicasBeneficio: PoliticaBeneficio[] }>(`${RAIZ}/config/dp`)
    // Runs the application's own choice of policy on the saved data, so the check does not depend
    // on what the screen shows.
    const vale = (empresaId: string, data: string) =>
      escolherPolitica({
        politicas: dp!.politicasBeneficio,
        categoria: 'vigilancia',
        empresaId,
        data,
        local: { uf: 'RJ', municipio: 'Rio de Janeiro' },
      }).politica?.alimentacao[0]?.valorCentavos
    // Vigilância pays 3650 in October, before the change. In November its own agreement gives
    // 4500, while the other company follows the convention's new 4000.
    expect([vale(VIGILANCIA, '2026-10-01'), vale(VIGILANCIA, '2026-11-01'), vale(SERVICOS, '2026-11-01')]).toEqual([
      3650, 4500, 4000,
    ])
  },
)

percurso('respondido o cargo pendente, o vale passa do perfil para a convenção', async ({ abrir, servidor }) => {
  // The title is changed before the pages open, so the person starts with one that has no category
  // and the benefit falls back to the profile.
  await servidor.meios.banco.atualizar(`${RAIZ}/funcionarios/pessoa-043`, { cargo: 'Guarda de cais' })
  const [rh, ficha] = await Promise.all([abrir('rh', `${TELA}?aba=cargos`), abrir('rh', FICHA)])
  const cargo = rh.getByRole('article', { name: 'Guarda de cais' })
  await expect(cargo).toContainText('pendente')
  await expect(ficha.getByRole('main')).toContainText('Os valores saem do perfil de benefício')
  await escolher(rh, 'Categoria de Guarda de cais', 'Vigilância patrimonial')
  // The answer changes what an active person receives, so the screen states the effect and asks
  // for a second confirmation before saving.
  await rh.getByText('1 pessoa ativa passa de sem categoria para Vigilância patrimonial no vale').waitFor()
  await rh.getByRole('button', { name: 'Gravar assim mesmo' }).click()
  await expect(cargo).toContainText('Segue, na categoria Vigilância patrimonial:')
  await expect(ficha.getByRole('main')).toContainText(/× R\$\s36,50/)
})
