/*
 * Builds a client organisation for browser tests and opens it as an accountant.
 * abrirClienteProprio writes the organisation, two companies and two users straight to the
 * server's database and returns their accounts with the organisation's id and path. The two other
 * helpers take such an orgId and get past the second factor by marking the stored sessions, so the
 * sign-in has to come first in both.
 */
import type { Quem } from '@ferramentas/base/entradas'
import type { ServidorProprio } from '@ferramentas/base/servidorProprio'
import type { Nuvem } from '@nuvem/cliente/nuvem'
import type { BrowserContextOptions, Page } from '@playwright/test'
import { admitir, type ContaDeTeste, criarConta, passarOSegundoFator } from './paraTestes'

export const [SUL, NORTE] = ['empresa-sul', 'empresa-norte']

const EMPRESAS = [
  { id: SUL, nome: 'Sul Vigilância Ltda', cnpj: '11222333000181', criadoEm: new Date('2020-01-10T12:00:00Z') },
  { id: NORTE, nome: 'Norte Limpeza Ltda', cnpj: '11444777000161', criadoEm: new Date('2022-01-10T12:00:00Z') },
]

/** Um ambiente só do percurso, com duas empresas e a Central por ativar. */
export async function abrirClienteProprio({ meios }: ServidorProprio, orgId = 'aurora', nome = 'Grupo Aurora') {
  const raiz = `orgs/${orgId}`
  await meios.banco.gravar(raiz, { nome })
  await meios.banco.gravar(`${raiz}/config/layout`, { nomeExibicao: nome })
  // The id goes into the path and the rest into the document, so a stored company carries no id
  // field of its own.
  for (const { id, ...empresa } of EMPRESAS)
    await meios.banco.gravar(`${raiz}/empresas/${id}`, { ...empresa, ativo: true, regimeTributario: 'presumido' })
  const pessoa = async (role: string, nome: string) => {
    const conta = await criarConta(meios, `${role.toLowerCase()}@${orgId}.example`, { orgId })
    const { uid, email } = conta
    await meios.banco.gravar(`${raiz}/usuarios/${uid}`, { uid, email, nome, role, ativo: true })
    return conta
  }
  return {
    orgId,
    raiz,
    admin: await pessoa('Admin', 'Adélia Prado'),
    financeiro: await pessoa('Financeiro', 'Fábio Luz'),
  }
}

/** "contador" é a responsável da demonstração. */
type Contador = ContaDeTeste | 'contador'

interface Lugar {
  servidor: ServidorProprio
  abrir: (quem: Quem, endereco: string, opcoes?: BrowserContextOptions) => Promise<Page>
  nuvemDe: (quem: Quem) => Promise<Nuvem>
}

/** A área já aberta neste cliente, sem passar pelo código nem pela lista. */
export async function abrirComoContador(
  { servidor, abrir }: Pick<Lugar, 'servidor' | 'abrir'>,
  quem: Contador,
  orgId: string,
  endereco = '/contador',
): Promise<Page> {
  // Um endereço deste servidor que não abre a página: só para guardar a escolha do cliente.
  const pagina = await abrir(quem, '/api/funcoes/nenhuma')
  // localStorage belongs to an origin, so a page of this server must already be open; writing
  // before the goto below lets the area find the choice when it loads.
  await pagina.evaluate(escolha => localStorage.setItem('tarvo.ambienteDoContador', escolha), orgId)
  // The uid is read from the session the sign-in stored, because `quem` may be the plain word
  // 'contador', which carries none.
  const uid = await pagina.evaluate(() => JSON.parse(localStorage.getItem('nuvem:sessao')!).conta.uid as string)
  await passarOSegundoFator(servidor.meios, uid, servidor.agora())
  await pagina.goto(endereco)
  return pagina
}

export const nuvemDoContador = async (
  { servidor, nuvemDe }: Pick<Lugar, 'servidor' | 'nuvemDe'>,
  quem: Contador,
  orgId: string,
): Promise<Nuvem> => admitir(servidor.meios, await nuvemDe(quem), orgId, servidor.agora())
