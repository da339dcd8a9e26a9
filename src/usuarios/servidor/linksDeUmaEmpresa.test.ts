/*
 * Asks for the confirmation link over raw HTTP, for 15 accounts one company created and then for
 * 70 accountants' accounts, and counts the letters that reach the test SMTP. The first group must
 * stop at a ceiling; the second must lose nothing. Both groups share one server and `smtp.cartas`,
 * which is emptied between them.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { rotaDaFuncao } from '@nuvem/comum/rotas'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes, SENHA_DE_TESTE as senha } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'

/**
 * Opened before the server, which takes its mail settings from `smtp.variaveis`.
 */
const smtp = await abrirSmtpDeTeste()
const servidor = await abrirServidorDosTestes({
  variaveis: smtp.variaveis,
  enderecoPublico: 'https://sistema.example',
})
const admin = await abrirPagina(servidor, 'Admin')
afterAll(() => Promise.all([admin.fechar(), smtp.fechar()]))

const voltarPara = '/app'
/**
 * The two routes that send the link. The function's route wraps the same body in `data`.
 */
const PORTAS = [
  ['/api/contas/enviar-codigo', { voltarPara }],
  [rotaDaFuncao('enviarConfirmacaoDeEmail'), { data: { voltarPara } }],
] as const

/** Sem a página: duas vezes por cada porta. */
async function pedirOLink(email: string): Promise<void> {
  const { token } = await servidor.contas.entrar(email, senha, email)
  // Four requests in a row per address. The replies go unchecked, so a refused request does not
  // stop the others.
  for (const [rota, corpo] of [...PORTAS, ...PORTAS])
    await fetch(servidor.endereco + rota, {
      method: 'POST',
      headers: { authorization: `Bearer ${token}`, 'content-type': 'application/json' },
      body: JSON.stringify(corpo),
    })
}

test('os acessos que uma empresa inventa não gastam a conta de e-mail do servidor, e cada contador recebe o seu link', async () => {
  const criarAcesso = noServidor<typeof import('./criarAcesso.funcao')>('criarAcesso', admin)
  const nova = { nome: 'Ana', role: 'RH', grupoId: null, funcionarioId: null, postoId: null, senha } as const
  const inventados = Array.from({ length: 15 }, (_, i) => `p${i}@inventado.example`)
  for (const email of inventados) await criarAcesso({ ...nova, email })
  await Promise.all(inventados.map(pedirOLink))
  // 15 addresses × 4 requests = 60, yet only 50 letters leave.
  expect(smtp.cartas).toHaveLength(50)

  // Os contadores não são de empresa nenhuma: muitos, na mesma manhã, também não gastam o limite uns dos outros.
  smtp.cartas = []
  const contadores = Array.from({ length: 70 }, (_, i) => `c${i}@contador.example`)
  for (const email of contadores) await servidor.contas.criar({ email, senha, marcas: { tipo: 'contador' } })
  await Promise.all(contadores.map(pedirOLink))
  // The set shows that nobody was left out; the count below, 4 × 70 = 280, that no request was
  // refused.
  expect(new Set(smtp.cartas.flatMap(({ para }) => para))).toEqual(new Set(contadores))
  expect(smtp.cartas).toHaveLength(4 * 70)
})
