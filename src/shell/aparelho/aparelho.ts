import { ehAplicativoNativo, versaoDoAplicativo } from '@nuvem/cliente/aparelho'
import { atualizarDocumento, gravarDocumento, lerDocumento } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { agoraEmISO } from '@/data/calendario/fuso'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { temServidor } from '@/data/offline/useTemServidor'
import { sha256Hex } from '@/data/texto/sha256'
import { APLICATIVO } from '@/sessao/ajustes'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { versaoDaPagina } from '../sessao/versao'
import type { LeituraDoAparelho } from './bateria'
import { plataformaDoAparelho } from './plataforma'
import { idDoAparelhoLocal, segredoDoAparelho } from './vinculo'

/** Coleção `aparelhos`: cada navegador e cada aplicativo em que alguém entrou. */
export interface Aparelho {
  id: string
  primeiroAcesso?: string
  usuarioUid: string
  usuarioNome: string
  loginUsuario: string | null
  postoId: string | null
  dispositivoPareadoId: string | null
  dispositivoTipo: string | null
  tipo: TipoDeAparelho
  plataforma: string
  modelo: string
  versaoApp: string
  /** O conteúdo da página que o aparelho está rodando. */
  versaoConteudo: string | null
  ultimoAcesso: string
  sessaoEncerradaEm: string | null
  sessaoEncerradaPor: string | null
  /** A central pede que o aplicativo seja atualizado. */
  atualizar?: boolean
  /** A versão que ele tinha quando a central pediu. */
  atualizarVersaoBase?: string | null
  bloqueado?: boolean
  apelido?: string
  /** De 0 a 100. */
  bateria?: number
  carregando?: boolean
  bateriaEm?: string
  /** Posto pelo servidor enquanto a carga estiver num degrau da escada. */
  alertaDeBateria?: AlertaDeBateria | null
  /** O degrau mais baixo de que a central já soube, enquanto a carga não o deixar para trás. */
  degrauAvisado?: number | null
  /** Por onde chegam os avisos com o sistema fechado. Só o servidor o lê. */
  fcmToken?: string | null
  /** A sessão em que a pessoa os ligou: encerrada ela, os avisos param. */
  fcmSessao?: string
}

export type IntensidadeDoAlerta = 'aviso' | 'insistente' | 'alarme'

export interface AlertaDeBateria {
  /** A carga que havia. */
  pct: number
  intensidade: IntensidadeDoAlerta
  em: string
}

export type TipoDeAparelho = 'relogio' | 'campo' | 'navegador'

const tipoDoAparelho = (): TipoDeAparelho => {
  if (!ehAplicativoNativo()) return 'navegador'
  return APLICATIVO === 'campo' ? 'campo' : 'relogio'
}

export async function versaoQueRoda(): Promise<string> {
  if (!ehAplicativoNativo()) return 'navegador'
  try {
    const { versao, compilacao } = await versaoDoAplicativo()
    return `${versao} (${compilacao})`
  } catch (erro) {
    console.info('[aparelho] não consegui ler a versão do app', erro)
    return 'app (versão antiga)'
  }
}

const registroLocal = () => docDoAmbiente('aparelhos', idDoAparelhoLocal())

function quemUsa(perfil: PerfilDeUsuario) {
  const ehDispositivo = perfil.role === 'Dispositivo'
  const funcao = perfil.dispositivoTipo === 'eventos' ? 'check-in eventos' : 'relógio'
  return {
    usuarioUid: perfil.uid,
    usuarioNome: ehDispositivo ? `${perfil.nome} (${funcao})` : (perfil.nome ?? ''),
    loginUsuario: perfil.loginUsuario ?? null,
    postoId: perfil.postoId ?? null,
    dispositivoPareadoId: (ehDispositivo && perfil.dispositivoId) || null,
    dispositivoTipo: perfil.dispositivoTipo ?? null,
  }
}

/** O pedido da central está atendido quando a versão que roda já não é a que havia. */
export const jaAtualizou = (guardado: Partial<Aparelho> | undefined, versaoApp: string): boolean =>
  guardado?.atualizar === true && versaoApp !== (guardado.atualizarVersaoBase ?? guardado.versaoApp)

/** Só junta o que é do próprio aparelho: o que a central gravou nele fica. */
async function registrar(perfil: PerfilDeUsuario): Promise<void> {
  const ref = registroLocal()
  const guardado = (await lerDocumento(ref)).data<Aparelho>()
  const agora = agoraEmISO()
  const versaoApp = await versaoQueRoda()
  await gravarDocumento(
    ref,
    {
      ...(!guardado && { primeiroAcesso: agora }),
      ...(jaAtualizou(guardado, versaoApp) && { atualizar: false, atualizarVersaoBase: null }),
      ...quemUsa(perfil),
      ...plataformaDoAparelho(),
      tipo: tipoDoAparelho(),
      versaoApp,
      versaoConteudo: versaoDaPagina(),
      ultimoAcesso: agora,
      sessaoEncerradaEm: null,
      sessaoEncerradaPor: null,
    },
    { merge: true },
  )
  await gravarDocumento(docDoAmbiente('aparelhos_segredos', ref.id), { segredo: await sha256Hex(segredoDoAparelho()) })
}

/** O registro do aparelho nunca atrapalha quem o usa: uma falha só deixa a central sem notícia. */
const semAtrapalhar = (fazer: () => Promise<void>): Promise<void> =>
  fazer().catch(erro => console.info('[aparelho] a central ficou sem notícia', erro))

/** Na fila, o sinal chegaria velho, e passaria por registro que a pessoa deixou por enviar. */
const seHouverServidor = async (dizer: () => Promise<void>): Promise<void> => {
  if (temServidor()) await semAtrapalhar(dizer)
}

export const registrarAparelho = (perfil: PerfilDeUsuario): Promise<void> => semAtrapalhar(() => registrar(perfil))

export async function pulsoDoAparelho(leitura?: LeituraDoAparelho): Promise<void> {
  const agora = agoraEmISO()
  const carga = leitura && { bateria: leitura.nivel, carregando: leitura.carregando, bateriaEm: agora }
  await seHouverServidor(() => atualizarDocumento(registroLocal(), { ultimoAcesso: agora, ...carga }))
}

export const marcarSaida = (): Promise<void> =>
  seHouverServidor(() =>
    atualizarDocumento(registroLocal(), { sessaoEncerradaEm: agoraEmISO(), sessaoEncerradaPor: 'saiu' }),
  )

/** Só uma aba do navegador se fecha; o aplicativo vai e volta o dia inteiro. */
export async function marcarFechamento(): Promise<void> {
  if (tipoDoAparelho() !== 'navegador') return
  // As gravações esperam a vez delas, e a página que se fecha já não a teria.
  const avisar = noServidor<typeof import('../servidor/fecharNavegador.funcao')>('fecharNavegador', { aoFechar: true })
  await semAtrapalhar(() => avisar({ aparelhoId: idDoAparelhoLocal(), em: agoraEmISO() }))
}

export const dispensarAtualizacao = (): Promise<void> =>
  semAtrapalhar(() => atualizarDocumento(registroLocal(), { atualizar: false }))
