/*
 * Walks the office's WhatsApp screen in a browser while a test program plays the part of the
 * paired computer. The screen queues requests, the program picks them up one at a time with
 * trabalhar, and a null answer means nothing is due at that moment. The order of steps matters,
 * since later ones depend on the group, the invites and the clock left by earlier ones. The second
 * scenario checks that the server itself refuses someone outside the connection's list and that
 * the refusal is recorded.
 */
import { navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, type Page } from '@playwright/test'
import type { Lotacao } from '@/escalas/tipos'
import type { Contrato } from '../contratos'
import { abrirProgramaDeTeste } from './servidor/paraTestes'

// Every later irPara moves forward from this starting time, which falls within the hours in which
// invites go out.
percurso.use({ agora: '2026-11-30 10:00' })

const tocar = (pagina: Page, name: string | RegExp) =>
  pagina.getByRole('button', { name, exact: typeof name === 'string' }).click()

percurso('do computador pareado ao grupo de um posto, com os convites um a um', async ({ abrir, servidor, irPara }) => {
  const { banco } = servidor.meios
  const programa = abrirProgramaDeTeste(servidor.endereco)
  const admin = await abrir('admin', '/app/whatsapp-qr?aba=conexao')

  await tocar(admin, 'Desparear')
  await tocar(admin, 'Desparear o computador')
  await expect(admin.getByText('Nenhum computador pareado ainda')).toBeVisible()
  await tocar(admin, 'Gerar código')
  // The code shown on the screen is what pairs the program, so it must be read after Gerar código
  // and before the first pulse.
  await programa.parear(await admin.locator('output').innerText())
  await programa.pulso({ estado: 'aguardando-qr', qr: 'a chave da conta' })
  await tocar(admin, 'Mostrar o QR')
  await expect(admin.getByRole('img', { name: 'QR para ligar o número do chip' })).toBeVisible()
  // A pulse without arguments follows the one that was waiting for the QR, and the screen then has
  // to show the number as connected.
  await programa.pulso()
  await expect(admin.getByText('Conectado · 4321').first()).toBeVisible()

  const escalas = await banco.buscar<Lotacao>(`${RAIZ}/escalas`)
  const grupos = await banco.buscar<{ postoId?: string }>(`${RAIZ}/wa_qr_grupos`)
  // Takes a post that has someone scheduled but no group yet. If every scheduled post already had
  // one, find would return undefined and the destructuring would throw here.
  const { postoId } = escalas.find(escala => grupos.every(grupo => grupo.postoId !== escala.postoId))!
  await navegar(admin, `/app/whatsapp-qr?aba=agenda&posto=${postoId}`)
  const porEscolher = admin.getByRole('checkbox', { name: /^Selecionar /, checked: false })
  // The locator matches only unchecked boxes and is resolved again on each turn. The box just
  // checked drops out, so first() lands on another person the second time.
  for (let vez = 0; vez < 2; vez++) await porEscolher.first().check()
  await tocar(admin, 'Criar grupo com 2 pessoas')
  await admin.getByLabel('Nome do grupo').fill('Equipe do turno')
  await tocar(admin, 'Criar o grupo')
  await tocar(admin, 'Ver os grupos')
  await expect(admin.getByText('Sendo criado')).toBeVisible()

  expect(await programa.trabalhar()).toMatchObject({ fazer: 'criar-grupo', nome: 'Equipe do turno' })
  const primeiro = await programa.trabalhar()
  expect(primeiro).toMatchObject({ fazer: 'mandar' })
  // Two people were marked, but only one invite is handed over now. The null shows that the second
  // is held back rather than sent straight after the first.
  expect(await programa.trabalhar()).toBeNull()
  // A pattern is used because the card's button also holds badges and counts after the group name,
  // which an exact match would reject.
  await tocar(admin, /^Equipe do turno/)
  await expect(admin.getByText(/^\d{4} · Convite enviado/)).toBeVisible()

  // O computador fica desligado até o dia seguinte, e o convite que faltava espera por ele.
  await irPara('2026-12-01 11:00')
  await expect(admin.getByText('Conector sem sinal (computador desligado ou sem internet)')).toBeVisible({
    timeout: 20_000,
  })
  await programa.pulso()
  const segundo = await programa.trabalhar()
  expect(segundo).toMatchObject({ fazer: 'mandar' })
  expect(await programa.trabalhar()).toBeNull()
  await expect(admin.getByText(/^\d{4} · Convite enviado/)).toHaveCount(2)

  // The requests are of several kinds and only some have a recipient, hence the test for para. If
  // both fell back to the empty string, the next check would fail too.
  const [um, dois] = [primeiro, segundo].map(pedido => (pedido && 'para' in pedido ? pedido.para : ''))
  expect(um).not.toBe(dois)
  // The first invited person asks to leave before the resend. The screen still offers 2 invites,
  // but only 1 enters the queue, and it goes to the second person.
  await programa.receber({ id: 'sair', numero: um!, texto: 'SAIR', em: new Date(servidor.agora()).toISOString() })
  await irPara('2026-12-02 12:00')
  await programa.pulso()
  await tocar(admin, 'Reenviar a quem não entrou (2)')
  await tocar(admin, 'Reenviar 2 convites')
  await expect(admin.getByText('1 convite(s) na fila.')).toBeVisible()
  expect(await programa.trabalhar()).toMatchObject({ para: dois })
  await irPara('2026-12-02 12:30')
  // Half an hour later nothing more comes out, which confirms that the person who asked to leave
  // was not merely delayed.
  expect(await programa.trabalhar()).toBeNull()
})

percurso(
  'o administrador que não é responsável pela conexão é recusado, e o histórico o diz',
  async ({ abrir, nuvemDe }) => {
    const admin = await abrir('admin', '/app/whatsapp-qr?aba=conexao')
    await tocar(admin, 'Escolher as pessoas')
    await admin.getByLabel('Adicionar pessoa').click()
    await admin.getByRole('option', { name: /^Rosana Teixeira/ }).click()
    await admin.getByRole('button', { name: 'Tirar da lista: Helena Duarte' }).click()
    await tocar(admin, 'Salvar lista')
    await expect(admin.getByText('A conexão tem responsáveis')).toBeVisible()

    // Calls the server function directly with the admin's session instead of clicking, so what is
    // tested is the server's refusal and not a hidden button.
    const pedir = noServidor<Contrato<object, unknown>>('waQrAcao', { nuvem: await nuvemDe('admin') })
    await expect(pedir({ orgId: 'demonstracao', acao: 'desparear' })).rejects.toThrow('Só quem está na lista')

    // The history is read from another person's session. Both filters must match the same list
    // item, so the name and the refused mark have to belong to one entry.
    const rh = await abrir('rh', '/app/whatsapp-qr?aba=conexao')
    const recusada = rh.getByRole('listitem').filter({ hasText: 'Helena Duarte' }).filter({ hasText: 'Recusado' })
    await expect(recusada).toContainText('Despareou o computador')
  },
)
