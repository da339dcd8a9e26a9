/*
 * Signs this device up for push notices by one of two ways: the application's own push when there
 * is one, otherwise a browser subscription made with the server's key. Both hand the resulting
 * address to guardarEndereco, which sends it together with the local device id. A failure never
 * reaches the caller.
 */
import { assinarPush, type CanalDeAvisos, type PushDoAplicativo, pushDoAplicativo } from '@nuvem/cliente/aparelho'
import { noServidor } from '@nuvem/cliente/funcoes'
import { idDoAparelhoLocal } from '@/shell/aparelho/vinculo'
import { type PessoaNaRua, responderPing } from '../posicao/posicaoAoVivo'

const CANAL: CanalDeAvisos = {
  id: 'avisos',
  nome: 'Avisos da central',
  descricao: 'Avisos e mensagens da central — alta prioridade',
  importancia: 5,
  visibilidade: 1,
  vibra: true,
  acende: true,
}

/** O telefone dá menos tempo a quem responde a um push do que à página aberta. */
const ESPERA_DO_GPS_MS = 12_000
/**
 * Lets through no slash, dot or question mark, so the value stays a single path segment:
 * "minha-escala" opens /app/minha-escala, while "../x" opens nothing.
 */
const CHAVE_DE_TELA = /^[a-z0-9-]{1,60}$/

const lerChave = () => noServidor<typeof import('./servidor/chaveDoPush.funcao')>('chaveDoPush')({})

const guardarEndereco = (endereco: string) =>
  noServidor<typeof import('./servidor/guardarPush.funcao')>('guardarPush')({
    aparelhoId: idDoAparelhoLocal(),
    endereco,
  })

function abrirTela(tela: unknown): void {
  if (typeof tela === 'string' && CHAVE_DE_TELA.test(tela)) location.assign(`/app/${tela}`)
}

/**
 * Kept outside the function so that registering again removes the earlier listeners first, and a
 * ping isn't answered twice. It starts as an empty function, so the first call needs no check.
 */
let pararDeOuvir = () => {}

async function registrarNoAplicativo(push: PushDoAplicativo, { uid, nome, role }: PessoaNaRua): Promise<void> {
  if (!(await push.permitido()) && !(await push.pedirPermissao())) return
  pararDeOuvir()
  await push.criarCanal(CANAL).catch(() => {})
  // The listeners come before registrar(), since the address is delivered through aoRegistrar.
  pararDeOuvir = push.ouvir({
    aoRegistrar: endereco => void guardarEndereco(endereco).catch(() => {}),
    aoReceber: ({ tipo }) => {
      if (tipo === 'ping') void responderPing(uid, nome, role, ESPERA_DO_GPS_MS)
    },
    aoTocar: ({ tela }) => abrirTela(tela),
  })
  await push.registrar()
}

/** Liga os avisos que chegam com o sistema fechado. Quem não os quer, ou não os pode ter, segue sem eles. */
export async function registrarPush(uid: string, nome: string, role: string): Promise<void> {
  try {
    const doAplicativo = pushDoAplicativo()
    // The await keeps a rejection inside this try; a bare return would pass it to the caller.
    if (doAplicativo) return await registrarNoAplicativo(doAplicativo, { uid, nome, role })
    const assinatura = await assinarPush(lerChave)
    if (assinatura) await guardarEndereco(assinatura)
  } catch (erro) {
    console.info('[avisos] este aparelho ficou sem avisos', erro)
  }
}
