/*
 * Takes a door tablet through a whole night in real pages: pairing, entry by face, entries by CPF
 * and by substitution without network, a repeated check-in, and a device switched off while an
 * entry still waits in it. The central's page and the tablet stay open side by side, and the
 * database is read directly to confirm what each step left. The steps build on one another, so
 * their order matters.
 */
import { DESCRITOR_DA_PRIMEIRA, percursoComCamera as percurso } from '@ferramentas/percursos/cameraFalsa'
import { cortarRede, escolher, navegar } from '@ferramentas/percursos/gestos'
import { ABRE_SEM_REDE, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import type { Prestador } from '@/cadastro/prestador'
import { digitarPareamento } from '@/ponto/aparelhos/paraPercursos'
import type { Escalado, Evento } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'

// Many steps may wait up to the 60 seconds of DEMORA, so the whole journey needs far more than one
// of them.
percurso.describe.configure({ timeout: 300_000 })

const DEMORA = { timeout: 60_000 }
const botao = (pagina: Page, name: string | RegExp) => pagina.getByRole('button', { name, exact: true })
const cartao = (tablet: Page) => tablet.getByRole('region', { name: 'Registro' })

const pessoa = (id: string, nome: string, cpf: string, campos: Partial<Prestador> = {}): Prestador => ({
  id,
  nome,
  cpf,
  funcoes: ['Segurança'],
  status: 'Ativo',
  ...campos,
})
const ZELIA = pessoa('zelia', 'Zélia Quintanilha', '390.533.447-05', { podeAutorizarSubstituicao: true })
const CAIO = pessoa('caio', 'Caio Prado', '529.982.247-25')
/**
 * Has no CPF and never checks in: his is the place that Dani takes.
 */
const BETO = pessoa('beto', 'Beto Sá', '')
const DANI = pessoa('dani', 'Dani Reis', '111.444.777-35')
const EDU = pessoa('edu', 'Edu Lima', '168.995.350-09')

/**
 * Enters by typing the CPF. Only the first click has the long wait, as the tablet may still be
 * busy with the previous record.
 */
async function pelaFoto(tablet: Page, cpf = '') {
  await botao(tablet, /CHECK-IN/).click(DEMORA)
  await botao(tablet, 'Digitar CPF ou telefone').click()
  await tablet.getByLabel('Seu CPF').fill(cpf)
  await botao(tablet, 'Continuar').click()
}

percurso(
  'um tablet novo recebe a equipe pelo rosto e, sem rede, pelo CPF e por substituição; cada um fica com uma presença',
  async ({ abrir, servidor, camera }) => {
    const { banco, gatilhos } = servidor.meios
    for (const { id, ...ficha } of [ZELIA, CAIO, BETO, DANI, EDU])
      await banco.gravar(`${RAIZ}/prestadores/${id}`, ficha)
    // Only Zélia has a registered face, and the camera shows it. The same face later authorises
    // the substitution and causes the repeated check-in.
    const rosto = { funcionarioId: 'zelia', nome: ZELIA.nome, ativo: true, descriptor: DESCRITOR_DA_PRIMEIRA }
    await banco.gravar(`${RAIZ}/biometria_eventos/de-zelia`, rosto)
    const naEquipe = ({ id, nome }: Prestador): Escalado => ({
      prestadorId: id,
      nome,
      funcao: 'Segurança',
      confirmacao: 'confirmado',
    })
    // Dani is left out of the team on purpose, so that her CPF leads to the substitution.
    await banco.atualizar(`${RAIZ}/eventos/noite-em-curso`, { escalados: [ZELIA, CAIO, BETO, EDU].map(naEquipe) })
    const festa = (await banco.ler<Evento>(`${RAIZ}/eventos/noite-em-curso`))!

    const central = await abrir('operacoes', '/app/eventos-aparelhos')
    await botao(central, 'Novo aparelho').click()
    await central.getByRole('dialog').getByLabel('Nome').fill('Portão da Rua')
    await escolher(central, 'Casa', festa.localNome)
    await botao(central, 'Criar aparelho').click()
    const pareamento = central.getByRole('dialog', { name: 'Portão da Rua' }).getByRole('definition')
    // Waits for both codes to be filled in, since allTextContents reads whatever is there without
    // waiting.
    await expect(pareamento).toHaveText([/^\w{8}$/, /^\w{8}$/])
    const [deviceId, codigo] = await pareamento.allTextContents()

    const tablet = await abrir('ninguem', '/parear', { ...ABRE_SEM_REDE, ...camera.aparelho })
    await digitarPareamento(tablet, { deviceId, codigo })
    await botao(tablet, /CHECK-IN/).click(DEMORA)
    await expect(tablet.getByRole('heading', { name: ZELIA.nome })).toBeVisible(DEMORA)
    await expect(cartao(tablet)).toContainText('CHECK-IN', DEMORA)

    await expect(botao(tablet, /CHECK-IN/)).toBeVisible(DEMORA)
    // Cut only after Zélia's entry was shown and the tablet went back to its start.
    await cortarRede(tablet)
    await pelaFoto(tablet, CAIO.cpf)
    await expect(cartao(tablet)).toContainText('Sem rede', DEMORA)

    await pelaFoto(tablet, DANI.cpf)
    await tablet.getByText(BETO.nome, { exact: true }).click(DEMORA)
    await botao(tablet, 'Autorizar a entrada').click()
    await expect(cartao(tablet)).toContainText('autorizado por Zélia (rosto conferido)', DEMORA)
    // Reloading while still offline checks that the page opens and that the waiting entries
    // survive.
    await tablet.reload()
    await expect(botao(tablet, /CHECK-IN/)).toBeVisible(DEMORA)
    await tablet.context().setOffline(false)

    const presencas = () =>
      banco.buscar<PresencaDeEvento>(`${RAIZ}/eventos_presencas`, {
        filtros: [
          ['eventoId', '==', festa.id],
          ['prestadorId', 'in', ['zelia', 'caio', 'beto', 'dani']],
        ],
      })
    // Polled because the entries arrive some time after the network returns. Beto is in the query
    // but must not be in the result.
    await expect
      .poll(async () => (await presencas()).map(p => p.prestadorId).sort(), DEMORA)
      .toEqual(['caio', 'dani', 'zelia'])
    // The change to the team is read only once the server's triggers have finished.
    await gatilhos.esperar()
    const { escalados } = (await banco.ler<Evento>(`${RAIZ}/eventos/${festa.id}`))!
    expect(escalados.find(e => e.prestadorId === 'beto')).toMatchObject({ substituidoPorNome: DANI.nome })
    expect((await presencas()).find(p => p.prestadorId === 'caio')).toMatchObject({ checkinPorCpf: true })

    // Zélia is already in, so this attempt is refused and must reach the server as a single
    // record.
    await botao(tablet, /CHECK-IN/).click()
    await expect(tablet.getByText('Zélia, você já fez o check-in')).toBeVisible(DEMORA)
    await expect
      .poll(() => banco.contar(`${RAIZ}/eventos_tentativas`, { filtros: [['prestadorId', '==', 'zelia']] }), DEMORA)
      .toBe(1)

    await cortarRede(tablet)
    await pelaFoto(tablet, EDU.cpf)
    await expect(cartao(tablet)).toContainText('Sem rede', DEMORA)
    // Switched off while Edu's entry is still held in the tablet.
    await botao(central, 'Desativar').click()
    await botao(central, 'Desativar o tablet').click()
    await expect(botao(central, 'Reativar')).toBeVisible()
    await gatilhos.esperar()
    await tablet.context().setOffline(false)
    await expect(tablet.getByText('Aparelho desconectado')).toBeVisible(DEMORA)
    // The entry made before the switch-off must arrive even though the tablet now shows itself
    // disconnected.
    await expect.poll(() => banco.ler(`${RAIZ}/eventos_presencas/${festa.id}__edu`), DEMORA).not.toBeNull()

    // The refusal must also be readable in her record at the central.
    await navegar(central, `/app/prestadores?busca=${encodeURIComponent(ZELIA.nome)}`)
    await central.getByText(ZELIA.nome, { exact: true }).first().click()
    await expect(central.getByText('já tinha feito o check-in')).toBeVisible()
  },
)
