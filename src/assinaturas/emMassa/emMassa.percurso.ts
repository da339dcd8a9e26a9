/*
 * Takes a text template through a whole bulk send in the browser, from the spreadsheet to the
 * result, with the database read and written directly to prepare the case and check it. The steps
 * build on one another: the first send leaves two envelopes, one of them is cancelled and sent
 * again, and the last pass finds that both people already have theirs. Changing a row of the
 * spreadsheet therefore moves the counts further down.
 */
import { readFile } from 'node:fs/promises'
import { navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import type { Funcionario } from '@/cadastro/tipos'
import { soDigitos } from '@/data/texto/basico'
import { configParaEnvio } from '../ajustes/config'
import { modeloEmBranco } from '../modelos/modelo'
import type { Envelope, ModeloDeAssinatura } from '../tipos'

const TELA = '/app/assinaturas-em-massa?modelo=termo-do-lote'
const botao = (pagina: Page, name: string) => pagina.getByRole('button', { name, exact: true })

async function conferirPlanilha(rh: Page, planilha: string): Promise<void> {
  await botao(rh, 'Continuar').click()
  await rh.getByRole('radio', { name: /^Uma planilha/ }).check()
  // Como o Excel brasileiro ainda grava.
  const buffer = Buffer.from(planilha, 'latin1')
  await rh.getByLabel('Arquivo CSV').setInputFiles({ name: 'premios.csv', mimeType: 'text/csv', buffer })
  await botao(rh, 'Continuar').click()
}

percurso(
  'um modelo de texto vai em massa a uma planilha: cada um recebe o seu, uma vez só, e o resultado diz quem ficou de fora',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const ficha = (await banco.ler<Funcionario>(`${RAIZ}/funcionarios/pessoa-062`))!
    const texto = { titulo: 'Termo do prêmio', corpo: 'Eu, {{nome}}, recebi {{valor}} de prêmio.\n\n{{data}}' }
    const modelo = { ...modeloEmBranco('texto', configParaEnvio(), 'RH'), nome: 'Termo do prêmio', texto }
    await banco.gravar(`${RAIZ}/assinaturas_modelos/termo-do-lote`, { ...modelo })
    const planilha = [
      'Nome;E-mail;Telefone;CPF;Valor',
      `${ficha.nome};outro@fora.example;;${Number(soDigitos(ficha.cpf))};R$ 90`,
      'João Conceição;joao@fora.example;;;R$ 70',
      'Sem Contato;;;;R$ 50',
      'Sem Valor;valor@fora.example;;;',
    ].join('\r\n')

    const rh = await abrir('rh', TELA)
    await expect(rh.getByLabel('Título do documento')).toHaveValue('Termo do prêmio — {{nome}}')
    await conferirPlanilha(rh, planilha)
    await expect(rh.getByText('2 pessoas vão receber')).toBeVisible()
    await expect(rh.getByText('CPF de colaborador: vai pela ficha')).toBeVisible()
    // O segundo clique dado no "Continuar" pode cair aqui.
    await botao(rh, 'Enviar a 2').dispatchEvent('click', { detail: 2 })
    await botao(rh, 'Enviar a 2').dblclick()
    await rh.getByText('2 documentos enviados, 2 com problema.').waitFor({ timeout: 60_000 })

    const baixado = rh.waitForEvent('download')
    await botao(rh, 'Baixar o resultado (CSV)').click()
    const arquivo = await baixado
    expect(arquivo.suggestedFilename()).toBe('envio-em-massa-Termo do prêmio  nome.csv')
    const linhas = (await readFile(await arquivo.path(), 'utf8')).split('\r\n')
    // Rows refused on reading come first, then those refused in the check, and last the ones sent,
    // in the order of sending.
    expect(linhas.slice(1)).toEqual([
      '"Linha 4";"Com problema";"Não enviado: Linha 4 (Sem Contato): sem e-mail nem celular."',
      '"Linha 5 — Sem Valor";"Com problema";"Não enviado: faltou {{valor}}"',
      expect.stringContaining(`"Linha 2 — ${ficha.nome}";"Enviado"`),
      expect.stringMatching(/^"Linha 3 — João Conceição";"Enviado"/),
    ])

    const enviados = await banco.buscar<Envelope>(`${RAIZ}/assinaturas`, {
      filtros: [['modeloId', '==', 'termo-do-lote']],
    })
    expect(enviados.map(({ titulo }) => titulo).sort()).toEqual(
      [`Termo do prêmio — ${ficha.nome}`, 'Termo do prêmio — João Conceição'].sort(),
    )
    // Two clicks, one batch: a second one would show up here as another loteId.
    expect(new Set(enviados.map(({ loteId }) => loteId)).size).toBe(1)
    const daFicha = enviados.find(({ titulo }) => titulo?.includes(ficha.nome))
    expect(daFicha?.signatarios).toMatchObject([{ funcionarioId: ficha.id, email: ficha.email?.toLowerCase() }])
    // Polled, so that the count may reach 2 a little after the screen shows the result.
    await expect
      .poll(() => banco.ler<ModeloDeAssinatura>(`${RAIZ}/assinaturas_modelos/termo-do-lote`))
      .toMatchObject({ usos: 2 })

    // No lugar do que se cancelou vai outro, e não o mesmo outra vez.
    const doJoao = enviados.find(({ titulo }) => titulo?.includes('João'))!
    const canceladoEm = new Date(servidor.agora()).toISOString()
    await banco.atualizar(`${RAIZ}/assinaturas/${doJoao.id}`, { canceladoEm, situacao: 'cancelado' })
    await botao(rh, 'Voltar à conferência').click()
    // Each try goes back and forth again, so the check is redone until it sees the cancelled
    // document and offers João alone.
    await expect(async () => {
      await botao(rh, 'Voltar').click()
      await botao(rh, 'Continuar').click()
      await botao(rh, 'Enviar a 1').waitFor({ timeout: 5_000 })
    }).toPass()
    await botao(rh, 'Enviar a 1').click()
    const novo = rh.getByRole('link', { name: 'Linha 3 — João Conceição' })
    await novo.waitFor({ timeout: 60_000 })
    await expect(novo).not.toHaveAttribute('href', new RegExp(doJoao.id))

    // Quem refaz o lote, por não saber se ele foi inteiro, não manda nada outra vez.
    await navegar(rh, '/app/assinaturas-modelos')
    await navegar(rh, TELA)
    await conferirPlanilha(rh, planilha)
    // The 2 are the colleague with a ficha and João, whose second document now counts.
    await expect(rh.getByText(/^já recebeu este documento em .* \(2\)$/)).toBeVisible()
    await expect(botao(rh, 'Enviar a 0')).toBeDisabled()
  },
)
