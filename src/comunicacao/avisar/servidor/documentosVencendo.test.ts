import {
  colecaoPorCaminho,
  consulta,
  documentoPorCaminho,
  gravarDocumento,
  lerConsulta,
  onde,
} from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarComo, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirPushDeTeste } from '@nuvem/servidor/avisos/paraTestes'
import { SESSOES } from '@nuvem/servidor/contas/contas'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test, vi } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { somarDias } from '@/data/calendario/dias'
import { acesso } from '../../acesso'
import { abrirPlataformaDeTeste, ligarNumeroDeTeste } from '../../atender/servidor/paraTestes'
import type { AvisoAPessoa } from '../tipos'

const [plataforma, smtp, push] = await Promise.all([abrirPlataformaDeTeste(), abrirSmtpDeTeste(), abrirPushDeTeste()])
afterAll(() => Promise.all([plataforma.fechar(), smtp.fechar(), push.fechar()]))
const servidor = await abrirServidorDosTestes({
  variaveis: { ...plataforma.variaveis, ...smtp.variaveis, ...push.variaveis, SAIDA_LIBERADA: '127.0.0.1' },
})
const { banco } = servidor
const RAIZ = 'orgs/alfa'

/**
 * 11:20 UTC is 08:20 at UTC-3, the hour the routine is scheduled for.
 */
const OITO_E_VINTE = new Date('2027-01-04T11:20:00Z')
// Only Date is faked: timers keep running for real, so network calls and waits still finish.
vi.useFakeTimers({ toFake: ['Date'], now: OITO_E_VINTE })
afterAll(() => vi.useRealTimers())

await ligarNumeroDeTeste(servidor, 'alfa', ['documento_vencendo'])

const ficha = (id: string, dados: Partial<Funcionario>) =>
  banco.gravar(`${RAIZ}/funcionarios/${id}`, { nome: `${id} Souza`, vinculo: 'CLT - Prazo Indeterminado', ...dados })
const avisos = async () =>
  Object.fromEntries((await banco.buscar<AvisoAPessoa>(`${RAIZ}/avisos_a_pessoas`)).map(aviso => [aviso.id, aviso]))
/**
 * Sending may go on in triggers after the routine returns, so the helper waits for them before
 * anything is checked.
 */
const rodar = async (marcada = OITO_E_VINTE) => {
  await servidor.rotinas.rodar('documentosVencendo', 'alfa', marcada)
  await servidor.gatilhos.esperar()
}

test('cada pessoa é avisada uma vez, pelo primeiro canal que a alcança', async () => {
  // 4 January plus 30 days, so it falls exactly on the largest deadline. Ana's other document, on
  // 1 March, is 56 days away and gives no notice.
  const EM_TRINTA = '2027-02-03'
  const telefone = push.novoNavegador()
  await banco.gravar(`${SESSOES}/aberta`, { uid: 'conta-ana' })
  await banco.gravar(`${RAIZ}/usuarios/conta-ana`, { funcionarioId: 'Ana', ativo: true, role: 'Colaborador' })
  await banco.gravar(`${RAIZ}/aparelhos/a`, {
    usuarioUid: 'conta-ana',
    fcmToken: telefone.assinatura,
    fcmSessao: 'aberta',
  })
  await ficha('Ana', { cnvValidade: EM_TRINTA, asoValidade: '2027-03-01' })
  const doisNumeros = { tel: '21987654321', celular: '21900000000' }
  await ficha('Bia', { empresaId: 'e2', asoValidade: EM_TRINTA, ...doisNumeros, email: 'bia@alfa.example' })
  await ficha('Caio', { reciclagemValidade: '2027-01-11', email: 'caio@alfa.example' })
  // No phone, e-mail or device: this record shows what is stored when no channel can reach the
  // person.
  await ficha('Davi', { cnvValidade: EM_TRINTA })
  await ficha('Eva', { cnvValidade: EM_TRINTA, email: 'eva@alfa.example', vinculo: 'Freelancer' })
  await ficha('Fred', { cnvValidade: EM_TRINTA, email: 'fred@alfa.example', status: 'Desligado' })

  // The notice has not been switched on yet, so this run must leave no record at all.
  await rodar()
  expect(await avisos()).toEqual({})
  await banco.gravar(`${RAIZ}/config/canais`, { docVencendo: { ativo: true } })
  // Run twice on purpose: the second pass builds the same ids and must add neither records nor
  // messages.
  await rodar()
  await rodar()
  expect(await avisos()).toMatchObject({
    'cnv-2027-02-03-30-Ana': { estado: 'enviada', canal: 'aplicativo' },
    'aso-2027-02-03-30-Bia': { estado: 'enviada', canal: 'whatsapp', tentativas: [{ n: 1, forma: 'modelo' }] },
    'reciclagem-2027-01-11-7-Caio': { estado: 'enviada', canal: 'email' },
    'cnv-2027-02-03-30-Davi': {
      estado: 'sem-canal',
      plano: {
        descartes: [
          { canal: 'aplicativo' },
          { canal: 'whatsapp' },
          { canal: 'whatsapp-qr' },
          { motivo: 'não há e-mail na ficha' },
        ],
      },
    },
  })
  // toMatchObject tolerates extra keys, so the count is what proves that Eva, a freelancer, and
  // Fred, dismissed, got nothing.
  expect(Object.keys(await avisos())).toHaveLength(4)
  expect(telefone.avisos).toHaveLength(1)
  expect(plataforma.mandadas.map(({ template }) => template?.components[0]?.parameters.map(p => p.text))).toEqual([
    ['Bia', 'ASO', '03/02/2027'],
  ])
  // O do cadastro, e não o que ficou de uma ficha antiga.
  expect(plataforma.mandadas[0]!.to).toBe('5521987654321')
  // The one letter is Caio's. Bia has an e-mail too, but WhatsApp had already reached her.
  expect(smtp.cartas).toHaveLength(1)
})

test.each(['avisos_a_pessoas', 'wa_fila'])(
  'em %s, quem só alcança uma empresa não vê a gente das outras',
  async colecao => {
    // Reads the rows through the filters of the access rule itself and looks for Bia's name
    // anywhere in them. She belongs to e2, and an empty list of companies means no limit.
    const daBia = async (...empresasPermitidas: string[]) => {
      const quem = { papeis: ['Admin'], role: 'Admin', permissoes: { empresasPermitidas } }
      const filtros = acesso[colecao]!.linhas!(quem as never, false)
      return /\bBia\b/.test(JSON.stringify(await banco.buscar(`${RAIZ}/${colecao}`, { filtros })))
    }
    expect([await daBia(), await daBia('e2'), await daBia('e1')]).toEqual([true, true, false])
  },
)

test('o que o WhatsApp não entregou segue por e-mail', async () => {
  // From here the platform refuses each WhatsApp message, until another test sets a different
  // value.
  plataforma.recusa = 131026
  // 19 January is 15 days away, which is why the id below carries 15.
  await ficha('Gil', { cnvValidade: '2027-01-19', tel: '21911112222', email: 'gil@alfa.example' })
  await rodar()
  expect((await avisos())['cnv-2027-01-19-15-Gil']).toMatchObject({
    estado: 'enviada',
    canal: 'email',
    tentativas: [{ canal: 'whatsapp', estado: 'não saiu', motivo: expect.stringContaining('WhatsApp') }, { n: 2 }],
  })
})

test('a senha do portal avisa-se também por e-mail, e a quem já saiu: o celular da ficha troca-se sem a pessoa saber', async () => {
  // The portal notice does not come from the routine: writing a record with this list of passwords
  // is what sets it off.
  const senhas = [{ criadaEm: OITO_E_VINTE.toISOString(), como: 'pelo link que Rita gerou' }]
  const criar = async (id: string, status: Funcionario['status'], recusa: number) => {
    plataforma.recusa = recusa
    const email = `${id.toLowerCase()}@alfa.example`
    await ficha(id, { status, tel: '21911113333', email })
    await banco.gravar(`${RAIZ}/portal_pessoas/${id}`, { funcionarioId: id, uid: id, ativo: true, senhas })
    await servidor.gatilhos.esperar()
    // The id of this notice is not known here, so it is found by the person it belongs to.
    const aviso = Object.values(await avisos()).find(({ funcionarioId }) => funcionarioId === id)
    return [aviso?.estado, aviso?.canal, smtp.cartas.filter(({ para }) => para.includes(email)).length]
  }
  // WhatsApp refuses, so the channel is e-mail and there is one letter, not two.
  expect(await criar('Nair', 'Desligado', 131026)).toEqual(['enviada', 'email', 1])
  // WhatsApp delivers and a letter goes out all the same, unlike the expiry notice, where e-mail
  // is used when WhatsApp fails.
  expect(await criar('Olga', 'Ativo', 0)).toEqual(['enviada', 'whatsapp', 1])
})

test('quem já passou do dia certo é avisado na vez seguinte, uma vez por prazo', async () => {
  // One person on each side of the limits: 31 days is too early, 20 falls under 30, 6 and 0 fall
  // under 7, and -1 has already expired.
  const DIAS_ATE_VENCER = { Iara: 31, Joel: 20, Kika: 6, Lara: 0, Moacir: -1 }
  const nomes = Object.keys(DIAS_ATE_VENCER)
  for (const [nome, dias] of Object.entries(DIAS_ATE_VENCER))
    await ficha(nome, { cnvValidade: somarDias('2027-01-04', dias), email: `${nome}@alfa.example` })
  // Takes deadline and name out of ids such as cnv-2027-01-24-30-Joel, leaving out people created
  // by the other tests.
  const prazos = async () =>
    Object.keys(await avisos())
      .map(id => /^cnv-[\d-]{10}-(\d+)-(.+)$/.exec(id))
      .flatMap(achado => (achado && nomes.includes(achado[2]!) ? `${achado[2]} ${achado[1]}` : []))
      .sort()
  await rodar()
  expect(await prazos()).toEqual(['Joel 30', 'Kika 7', 'Lara 7'])
  // Dois dias depois: o servidor esteve desligado no dia em que faltavam 30 à Iara.
  const doisDiasDepois = new Date(OITO_E_VINTE.getTime() + 2 * 86_400_000)
  // Now Iara has 29 days left and enters the 30-day deadline. Joel has 18, still above 15, so his
  // id does not change.
  vi.setSystemTime(doisDiasDepois)
  await rodar(doisDiasDepois)
  await rodar(doisDiasDepois)
  // Puts the clock back, since the tests that follow count their days from 4 January.
  vi.setSystemTime(OITO_E_VINTE)
  expect(await prazos()).toEqual(['Iara 30', 'Joel 30', 'Kika 7', 'Lara 7'])
  // Four letters after three runs: one for each person and deadline.
  expect(smtp.cartas.filter(({ para }) => para.some(um => /^(iara|joel|kika|lara)/i.test(um)))).toHaveLength(4)
})

test('o número do escritório só leva o aviso quando alguém o escolheu para isso', async () => {
  await banco.gravar(`${RAIZ}/wa_qr_estado/atual`, { estado: 'conectado', ensaio: true })
  // Merged rather than overwritten, so that docVencendo stays switched on from the first test.
  // With the official number off, the QR one has to carry the notice.
  await banco.mesclar(`${RAIZ}/config/canais`, {
    numeros: { oficial: { ativo: false }, qr: { finalidades: ['massa', 'transacional'] } },
  })
  await ficha('Hugo', { cnvValidade: '2027-02-03', tel: '21922223333', email: 'hugo@alfa.example' })
  await rodar()
  expect((await avisos())['cnv-2027-02-03-30-Hugo']).toMatchObject({ estado: 'enviada', canal: 'whatsapp-qr' })
  expect(smtp.cartas.some(({ para }) => para.includes('hugo@alfa.example'))).toBe(false)
})

test('só o Admin mexe nos canais e lê a fila; cada um lê os e-mails das áreas dele', async () => {
  const admin = await entrarComo(servidor, 'Admin')
  const financeiro = await entrarComo(servidor, 'Financeiro')
  const acao = ({ nuvem }: PaginaDeTeste) => noServidor<typeof import('./canalAcao.funcao')>('canalAcao', { nuvem })
  // Repeated and out of order on purpose: it must come back as [30, 7], because the routine picks
  // the deadline by position in a descending list.
  const ajuste = { acao: 'configurar', antecedenciaDias: [7, 30, 7], documentos: ['aso'] } as const
  // The spreads turn the readonly tuples of "as const" into ordinary arrays.
  const pedido = { ...ajuste, antecedenciaDias: [...ajuste.antecedenciaDias], documentos: [...ajuste.documentos] }
  await expect(acao(financeiro)(pedido)).rejects.toMatchObject({ code: 'permission-denied' })
  // De uma empresa só: pelo número e pelos canais passam os avisos de todas.
  const perfil = `${RAIZ}/usuarios/${servidor.uids.Admin}`
  await banco.atualizar(perfil, { permissoes: { empresasPermitidas: ['e2'] } })
  // allSettled lets all six attempts finish, two through the function and four by writing the
  // documents directly, so that each refusal can be checked.
  const tentativas = await Promise.allSettled([
    acao(admin)(pedido),
    acao(admin)({ acao: 'numero', numero: 'oficial', ativo: false, finalidades: [] }),
    ...['canais', 'whatsapp', 'whatsapp_envios', 'whatsapp_atendimento'].map(doc =>
      gravarDocumento(documentoPorCaminho(admin.banco, `${RAIZ}/config/${doc}`), { ligado: false }),
    ),
  ])
  // An attempt that succeeded has no reason, so it would fail here.
  for (const feita of tentativas) expect(feita).toMatchObject({ reason: { code: 'permission-denied' } })
  await banco.atualizar(perfil, { permissoes: {} })
  expect(await acao(admin)(pedido)).toEqual({
    docVencendo: { ativo: true, antecedenciaDias: [30, 7], documentos: ['aso'] },
  })
  // Without areas the whole collection is asked for; with them, the query itself is narrowed.
  const ler = ({ banco }: PaginaDeTeste, colecao: string, ...areas: string[]) =>
    lerConsulta(
      consulta(colecaoPorCaminho(banco, `${RAIZ}/${colecao}`), ...(areas.length ? [onde('area', 'in', areas)] : [])),
    )
  await expect(ler(financeiro, 'wa_fila')).rejects.toThrow()
  await expect(ler(financeiro, 'avisos_a_pessoas')).rejects.toThrow()
  await expect(ler(financeiro, 'emails_enviados')).rejects.toThrow()
  // The same collection refused just above opens once the query names areas this role may read.
  // The empty list is a permitted answer, not a refusal.
  expect((await ler(financeiro, 'emails_enviados', 'financeiro', 'faturamento')).docs).toEqual([])
  expect((await ler(admin, 'emails_enviados')).docs.length).toBeGreaterThan(0)
  // What a message carries is kept in the vault, so the queue records must not show the template
  // values even to the Admin.
  expect(JSON.stringify((await ler(admin, 'wa_fila')).docs.map(doc => doc.data()))).not.toContain('valores')
  await Promise.all([admin.fechar(), financeiro.fechar()])
})
