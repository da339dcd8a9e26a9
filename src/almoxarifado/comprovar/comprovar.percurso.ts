/*
 * Walks through handing over a radio on a phone, with the recipient confirming by face. The server
 * data is prepared before the app opens, because the screens depend on the registered face and on
 * the setting that asks for it. A different face is shown first and must be refused, then the
 * registered one completes the handover. At the end the stored event and photo are read straight
 * from the server.
 */
import { DESCRITOR_DA_PRIMEIRA, percursoComCamera as percurso } from '@ferramentas/percursos/cameraFalsa'
import { CELULAR, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import type { Funcionario } from '@/cadastro/tipos'
import type { Ativo, EventoDoAtivo } from '../tipos'

percurso(
  'quem recebe um rádio confirma pelo rosto; o rosto de outro não serve',
  async ({ abrir, servidor, camera }) => {
    const { banco } = servidor.meios
    const { nome } = (await banco.ler<Funcionario>(`${RAIZ}/funcionarios/pessoa-060`))!
    // The registered descriptor belongs to the first face, so 'segunda' has to fail and 'primeira'
    // has to match.
    const rosto = { funcionarioId: 'pessoa-060', nome, ativo: true, descriptor: DESCRITOR_DA_PRIMEIRA }
    await banco.gravar(`${RAIZ}/biometria/da-camera`, rosto)
    await banco.atualizar(`${RAIZ}/config/patrimonio`, { assinaturaNaEntrega: 'rosto' })
    const [radio] = await banco.buscar<Ativo>(`${RAIZ}/ativos`, { filtros: [['posseTipo', '==', 'posto']] })

    await camera.mostrar('segunda')
    const celular = await abrir('operacoes', '/app/ler-codigo', { ...CELULAR, ...camera.aparelho })
    const apertar = (name: string) => celular.getByRole('button', { name, exact: true }).click()
    await celular.getByLabel('Digite o número ou use o leitor de mão').fill(radio!.patrimonio)
    await celular.keyboard.press('Enter')
    await apertar('Entregar')
    await celular.getByPlaceholder('Buscar pelo nome...').fill(nome)
    await celular.getByRole('option', { name: nome }).first().click()
    await apertar(`Confirmar pelo rosto de ${nome}`)
    // A refusal takes eight bad readings, one after another, hence the long wait.
    await celular.getByText('O rosto não conferiu').waitFor({ timeout: 60_000 })
    await apertar('Tirar a foto')
    await expect(celular.getByText('Foto tirada. Colha a assinatura abaixo.')).toBeVisible()

    // The face changes before "Refazer", so the new attempt does not start on the old one.
    await camera.mostrar('primeira')
    await apertar('Refazer')
    await celular.getByText(/^Rosto conferido às/).waitFor({ timeout: 60_000 })
    await expect(celular.getByRole('button', { name: 'Assinar na tela' })).toBeHidden()
    await celular.getByRole('dialog').getByRole('button', { name: 'Entregar', exact: true }).click()
    await expect(celular.getByText(`Entregue a ${nome}, com o termo confirmado pelo rosto.`)).toBeVisible()
    await apertar('Imprimir o termo')
    await expect(celular.frameLocator('iframe').getByText('Termo de responsabilidade').first()).toBeAttached()

    const entrega = async () => {
      const filtros: ['ativoId', '==', string][] = [['ativoId', '==', radio!.id]]
      return (await banco.buscar<EventoDoAtivo>(`${RAIZ}/ativos_eventos`, { filtros })).find(
        ({ tipo }) => tipo === 'entrega',
      )
    }
    // The read is repeated until the event appears with the expected fields.
    await expect.poll(entrega).toMatchObject({ assinadoPeloRosto: true, confirmacaoFacial: { resultado: 'confere' } })
    const { caminho } = (await entrega())!.fotoComprovacao!
    // Cutting the file name leaves the folder of whoever took the photo. One file is expected
    // there, although the refused attempt had taken a photo too.
    await expect.poll(() => servidor.meios.arquivos.listar(caminho!.replace(/\/[^/]+$/, ''))).toHaveLength(1)
  },
)
