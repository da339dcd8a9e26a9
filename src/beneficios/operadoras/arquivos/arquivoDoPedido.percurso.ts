/*
 * Follows a meal-voucher order from approval to closing, in the browser and against the database.
 * Finance approves it through the server; HR then hits a missing setting, fills it in, downloads
 * the file, loads the operator's return and marks each later stage. The steps depend on one
 * another: every one starts from the state the previous one left.
 */
import { readFile } from 'node:fs/promises'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect } from '@playwright/test'
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { PEDIDOS } from '../../pedidos/blocos'
import type { CabecalhoDoPedido } from '../../pedidos/tipos'

type Acao = typeof import('../../pedidos/servidor/beneficioPedidoAcao.funcao')

percurso(
  'o pedido aprovado dá o arquivo, lê o retorno e vai até o encerramento',
  async ({ abrir, servidor, nuvemDe }) => {
    const { banco } = servidor.meios
    const {
      id: pedidoId,
      linhasVersao,
      totais,
    } = (await banco.buscar<CabecalhoDoPedido>(`${RAIZ}/${PEDIDOS}`)).find(
      ({ operadora, emAprovacao }) => operadora === 'vr' && emAprovacao,
    )!
    const mover = noServidor<Acao>('beneficioPedidoAcao', { nuvem: await nuvemDe('financeiro') })
    expect(await mover({ pedidoId, linhasVersao, acao: 'aprovar' })).toEqual({ ok: true })
    // Clears the delivery place so that the first attempt is refused and the "Preencher agora"
    // link has somewhere to lead.
    await banco.atualizar(`${RAIZ}/config/dp`, { [`operadorasPorEmpresa.${VIGILANCIA}.vrLocalEntrega`]: '' })

    const rh = await abrir('rh', `/app/beneficios-pedidos?pedido=${pedidoId}`)
    const botao = (name: string) => rh.getByRole('button', { name, exact: true })
    await botao('Gerar o arquivo').click()
    await expect(rh.getByText('O arquivo não sai: veja o motivo logo acima.')).toBeVisible()
    await rh.getByRole('link', { name: 'Preencher agora' }).click()
    await rh.getByRole('textbox', { name: 'Código do local de entrega' }).fill('MATRIZ')
    await botao('Salvar').click()
    await expect(rh.getByText('Parâmetros salvos.')).toBeVisible()
    await rh.goBack()
    await expect(rh.getByText(/exatamente o pedido aprovado/)).toBeVisible()

    // The wait for the download starts together with the click; begun afterwards, it could miss
    // the event.
    const [baixado] = await Promise.all([rh.waitForEvent('download'), botao('Gerar o arquivo').click()])
    // Read as latin1, one byte is one character, so the column positions below hold even with
    // accents. The last piece is dropped because the file ends in a line break.
    const linhas = (await readFile(await baixado.path(), 'latin1')).split('\r\n').slice(0, -1)
    expect(new Set(linhas.map(({ length }) => length))).toEqual(new Set([350]))
    // Lines starting with 60 carry the credit in eleven digits, in cents; their sum must equal the
    // approved order's total.
    const creditos = linhas.filter(linha => linha.startsWith('60')).map(linha => Number(linha.slice(70, 81)))
    expect(creditos.reduce((soma, centavos) => soma + centavos)).toBe(totais.totalCentavos)

    // A recusa não cita o CPF: a pessoa se acha pela linha do arquivo, e o nome dela tem acento.
    const recusada = linhas.find(linha => linha.startsWith('30') && /[À-ÿ]/.test(linha.slice(79, 119)))!
    const cnpj = recusada.slice(2, 16)
    // The return identifies the person by the final characters of their own line, from position
    // 341, with neither name nor CPF. The screen must find the name from that.
    const retorno = `00${cnpj}\r\n01${cnpj}${cnpj}${recusada.slice(341)} Data de nascimento inválida\r\n99\r\n`
    const devolver = (texto: string) =>
      rh
        .getByLabel('Retorno da VR')
        .setInputFiles({ name: 'retorno.txt', mimeType: 'text/plain', buffer: Buffer.from(texto, 'latin1') })
    // An unrelated file comes first: it must be turned down with a message and not prevent the
    // right one from loading next.
    await devolver('CPF;NOME')
    await expect(rh.getByText(/^Este arquivo não parece um retorno da VR/)).toBeVisible()
    await devolver(retorno)
    await expect(rh.getByText(`Data de nascimento — ${recusada.slice(79, 119).trim()} (CPF`)).toBeVisible()

    const razaoSocial = (nome: string) => banco.atualizar(`${RAIZ}/empresas/${VIGILANCIA}`, { nome })
    const { nome } = (await banco.ler<{ nome: string }>(`${RAIZ}/empresas/${VIGILANCIA}`))!
    // The company name is part of what the file was made from, so changing it makes the file
    // outdated. Putting the old name back makes it current again without generating anything.
    await razaoSocial('Outro Nome')
    await expect(rh.getByText('Os dados mudaram depois deste arquivo: gere-o de novo.')).toBeVisible()
    await razaoSocial(nome)
    await expect(rh.getByText(`suba o arquivo ${baixado.suggestedFilename()}`)).toBeVisible()

    await botao('Marcar como enviado').click()
    await rh.getByLabel('Número do pedido na operadora').fill('778899')
    await botao('Gravar').click()
    // The next stage also has a "Gravar" button, so this dialog has to close before going on.
    await expect(rh.getByRole('dialog')).toBeHidden()
    await botao('Marcar como creditado').click()
    await botao('Gravar').click()
    await botao('Encerrar o pedido').click()
    await expect(rh.getByText('Pedido fechado — nada a fazer.')).toBeVisible()
    // Polls because the stored record may lag behind the screen. The list must hold a single file,
    // with the downloaded name and the approved total.
    await expect
      .poll(() => banco.ler(`${RAIZ}/${PEDIDOS}/${pedidoId}`))
      .toMatchObject({
        arquivos: [{ nome: baixado.suggestedFilename(), totalCentavos: totais.totalCentavos }],
      })
  },
)
