/*
 * Walks through the accountant's entry in real browser pages. The first journey goes from the
 * administrator's invitation, sent by e-mail, through acceptance, two-factor setup and entry, and
 * checks that neither the link nor the code works twice. The second has one accountant in two
 * clients and ends one link while its screen is open. The steps build on each other, so their
 * order matters.
 */
import { percursoComCorreio } from '@ferramentas/percursos/correio'
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { percurso } from '@ferramentas/percursos/percurso'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, type Page } from '@playwright/test'
import { TOTP } from 'otpauth'
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { abrirClienteProprio, abrirComoContador, NORTE, SUL } from '../paraPercursos'
import { ligarACentral, SENHA, vincularContador } from '../paraTestes'

const comCorreio = percursoComCorreio.extend({
  variaveis: async ({ smtp }, usar) => usar({ ...smtp.variaveis, ENDERECO_PUBLICO: 'https://sistema.example' }),
})

/**
 * Takes the last match because a page and the dialog over it can hold buttons with the same name,
 * such as the two clicks on "Convidar contador" below.
 */
const botao = (pagina: Page, name: string) => pagina.getByRole('button', { name, exact: true }).last()

async function digitarOCodigo(pagina: Page, codigo: string) {
  // Types "123456" as "123 456", the full seven characters of the field. The form sends the text
  // as typed, so this also covers a code with a space reaching the server.
  await pagina.getByLabel('Código de seis dígitos').fill(`${codigo.slice(0, 3)} ${codigo.slice(3)}`)
  await botao(pagina, 'Confirmar').click()
}

comCorreio('do convite à área: o link e o código valem uma vez só', async ({ servidor, abrir, smtp, irPara }) => {
  const conta = { email: 'rita@escritorio.example', senha: SENHA }
  const admin = await abrir((await abrirClienteProprio(servidor)).admin, '/app/central-contador')
  // Lower case and outer spaces are deliberate: the confirmation must accept them.
  await admin.getByLabel('Digite ATIVAR para confirmar').fill(' ativar ')
  await botao(admin, 'Ativar a Central').click()
  await expect(admin.getByText(/^Feito: a Central está ligada/)).toBeVisible()
  await botao(admin, 'Convidar contador').click()
  await expect(admin.getByText('O que cada perfil pode fazer')).toBeVisible()
  await botao(admin, 'Convidar contador').click()
  await admin.getByLabel('E-mail do contador').fill(conta.email)
  await admin.getByRole('dialog').getByText('Sul Vigilância Ltda').click()
  await botao(admin, 'Enviar o convite').click()
  await expect(admin.getByText(/Convite enviado \(vale até/)).toBeVisible()
  // As rotinas da demonstração também escrevem, cada uma na sua hora.
  const cartas = () => smtp.cartas.filter(({ para }) => para.includes(conta.email))
  await expect.poll(cartas).toHaveLength(1)

  // Picks only the path, ending in a 43-character token; the m flag lets $ match at the end of any
  // line of the letter.
  const [link] = /\/contador\/convite\/[\w-]{43}$/m.exec(cartas()[0]!.texto)!
  const convite = await abrir('ninguem', link)
  await convite.getByLabel('Nome completo').fill('Rita Lemos')
  await convite.getByLabel('Número do CRC').fill('123456/O-1')
  await escolher(convite, 'Estado do CRC', 'RJ')
  await convite.getByLabel('Crie uma senha').fill(conta.senha)
  await convite.getByLabel('Repita a senha').fill(conta.senha)
  await botao(convite, 'Aceitar o convite').click()
  await expect(convite.getByText('Falta marcar que leu e aceita o termo.').first()).toBeVisible()
  await convite.getByText('Li e aceito o termo').click()
  await botao(convite, 'Aceitar o convite').click()
  await expect(convite.getByText('Agora você atende Grupo Aurora')).toBeVisible()
  // Opening the same link again must show it as spent.
  await convite.reload()
  await expect(convite.getByText('Este convite venceu, foi cancelado ou já foi usado.')).toBeVisible()

  // The wait for the new tab starts before the click, otherwise the popup event could pass
  // unheard.
  const outraAba = convite.waitForEvent('popup')
  await convite.getByRole('link', { name: 'Entrar na Central' }).click()
  const rita = await outraAba
  await rita.getByLabel('E-mail').fill(conta.email)
  await rita.getByLabel('Senha', { exact: true }).fill(conta.senha)
  await botao(rita, 'Entrar').click()
  await botao(rita, 'Gerar o código QR').click()
  // The screen shows the key in groups of four, and the spaces must go before it can generate
  // codes.
  const secret = (await rita.locator('code').innerText()).replaceAll(' ', '')
  // O código vale por um minuto: no começo de um, dá tempo de o tentar em dois aparelhos.
  const daquiAPouco = servidor.agora() + 2 * 60_000
  await irPara(`${diaNoFuso(daquiAPouco)} ${horaDoInstante(daquiAPouco)}`)
  // Uses the server's clock, since that is the one the code will be checked against.
  const codigo = new TOTP({ secret }).generate({ timestamp: servidor.agora() })
  await digitarOCodigo(rita, codigo)
  await expect(rita.getByText('Contador responsável · Sul Vigilância Ltda', { exact: true })).toBeVisible()
  await botao(rita, 'Entrar').click()
  await expect(rita.getByText('CNPJ 11.222.333/0001-81').first()).toBeVisible()

  // A second session of the same account sends the very code that has just been accepted.
  const outroAparelho = await abrir(conta, '/contador')
  await digitarOCodigo(outroAparelho, codigo)
  await expect(outroAparelho.getByText('Código já usado.')).toBeVisible()

  // A screen outside the accountant's area is refused, and the administrator must then find the
  // code, the entry and this refusal in the access log.
  await navegar(rita, '/app/funcionarios')
  await expect(rita.getByText('A tentativa ficou registrada.')).toBeVisible()
  await botao(admin, 'Registro de acessos').click()
  for (const visto of ['Digitou o código', 'Entrou neste cliente', 'Tela recusada: /app/funcionarios'])
    await expect(admin.getByText(visto, { exact: true })).toBeVisible()
})

percurso('encerrado num cliente com a tela aberta, o contador segue no outro', async ({ servidor, abrir, nuvemDe }) => {
  const aurora = await abrirClienteProprio(servidor)
  const boreal = await abrirClienteProprio(servidor, 'boreal', 'Grupo Boreal')
  for (const { orgId } of [aurora, boreal]) await ligarACentral(servidor.meios, orgId)
  await vincularContador(servidor.meios, aurora.orgId, { empresas: [SUL] })
  // This result also opens Aurora below, so the journey relies on both links belonging to the same
  // account.
  const contador = await vincularContador(servidor.meios, boreal.orgId, { empresas: [NORTE] })
  const pagina = await abrirComoContador({ servidor, abrir }, contador, aurora.orgId)
  const entrarEm = (cliente: string) =>
    pagina.getByRole('listitem').filter({ hasText: cliente }).getByRole('button').click()
  const empresa = pagina.getByRole('combobox', { name: 'Empresa', exact: true })
  const menu = pagina.getByRole('navigation', { name: 'Telas do contador' })

  await expect(empresa).toHaveText('Sul Vigilância Ltda')
  await botao(pagina, 'Trocar de cliente').click()
  await entrarEm('Grupo Boreal')
  await expect(empresa).toHaveText('Norte Limpeza Ltda')
  await menu.getByRole('link', { name: 'Solicitações' }).click()

  const nuvem = await nuvemDe(boreal.admin)
  // Revokes through the administrator's own connection, without touching the accountant's page,
  // which has to close by itself.
  await noServidor('contabilRevogarVinculo', { nuvem })({ orgId: boreal.orgId, uid: contador.uid } as never)
  await expect(menu).toBeHidden()
  await expect(pagina.getByText('Escolha o cliente')).toBeVisible()
  await expect(pagina.getByText('Grupo Boreal')).toBeHidden()
  // Losing Boreal must leave the link with Aurora working.
  await entrarEm('Grupo Aurora')
  await expect(empresa).toHaveText('Sul Vigilância Ltda')
})
