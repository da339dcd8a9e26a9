import { recusa } from '@nuvem/comum/erros'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { type ConexaoGuardada, DOCUMENTO_DA_CONEXAO, SEGREDOS_DA_CONEXAO } from '../../conversas/conexao'
import type { ModeloPreenchido } from '../../tipos'
import { lerModelo, type ModeloDaConta, preencherModelo } from '../modelos'
import { IDIOMA_DOS_MODELOS, modelosDoSistema } from '../modelosDoSistema'
import { type MensagemParaMandar, PlataformaDoWhatsApp, type SegredosDoWhatsApp } from './plataforma'

export const caminhoDaConexao = (ambiente: string) => `orgs/${ambiente}/config/${DOCUMENTO_DA_CONEXAO}` as const

type Plataforma = Pick<PlataformaDoWhatsApp, 'mandar' | 'modelos' | 'criarModelo'>

/** Faz as vezes da plataforma na empresa de demonstração: responde, e não manda nada a ninguém. */
const deEnsaio: Plataforma = {
  // The id derives from the reference: `abc` gives `ensaio-abc`, so the same reference repeats the
  // same id.
  mandar: async ({ referencia }: MensagemParaMandar) => ({ wamid: `ensaio-${referencia}` }),
  modelos: async (): Promise<ModeloDaConta[]> =>
    modelosDoSistema.map(({ nome, categoria, corpo, botao }) => ({
      name: nome,
      language: IDIOMA_DOS_MODELOS,
      status: 'APPROVED',
      category: categoria,
      components: [
        { type: 'BODY', text: corpo },
        // O que só o sistema completa ninguém escolhe na tela.
        ...(botao || categoria === 'AUTHENTICATION'
          ? [{ type: 'BUTTONS', buttons: [{ type: 'URL', url: '{{1}}' }] }]
          : []),
      ],
    })),
  criarModelo: async () => undefined,
}

export interface ContaAberta {
  plataforma: Plataforma
  conexao: ConexaoGuardada
}

export async function abrirConta({ banco, cofre, ajustes }: Meios, ambiente: string): Promise<ContaAberta> {
  const conexao = await banco.ler(caminhoDaConexao(ambiente))
  // Tested before the vault is read, so a demonstration connection opens without any stored
  // secrets.
  if (conexao?.conectado && conexao.ensaio) return { conexao, plataforma: deEnsaio }
  const segredos = conexao?.conectado && (await cofre.ler<SegredosDoWhatsApp>(ambiente, SEGREDOS_DA_CONEXAO))
  // One refusal covers a missing connection, one not marked as connected, and one whose secrets
  // are absent.
  if (!segredos) throw recusa('WhatsApp ainda não conectado — o Admin precisa concluir a conexão com a Meta.')
  return { conexao, plataforma: new PlataformaDoWhatsApp(ajustes, segredos, conexao) }
}

const GUARDAR_MODELOS_MS = 5 * 60_000
/**
 * Holds the promise rather than the result, so calls arriving while a listing is under way share
 * it. A list read at 12:00 serves until just before 12:05.
 */
const modelosLidos = new Map<string, { ate: number; modelos: Promise<ModeloDaConta[]> }>()

/** Os modelos da conta; para saber o texto de um que se manda, os de há pouco servem. */
function modelosDeHaPouco({ plataforma, conexao }: ContaAberta): Promise<ModeloDaConta[]> {
  const guardados = modelosLidos.get(conexao.wabaId)
  if (guardados && guardados.ate > Date.now()) return guardados.modelos
  const modelos = plataforma.modelos()
  modelosLidos.set(conexao.wabaId, { ate: Date.now() + GUARDAR_MODELOS_MS, modelos })
  // A failed listing is dropped so the next call tries again; the caller still receives the
  // rejection.
  modelos.catch(() => modelosLidos.delete(conexao.wabaId))
  return modelos
}

/** O que o contato lê, para ficar na conversa. Um código não fica em lugar nenhum. */
export async function textoDoModelo(conta: ContaAberta, { nome, idioma, valores }: ModeloPreenchido): Promise<string> {
  const doSistema = modelosDoSistema.find(modelo => modelo.nome === nome)
  if (doSistema?.categoria === 'AUTHENTICATION') return 'Código de confirmação'
  if (doSistema) return preencherModelo(doSistema.corpo, valores)
  // If the listing fails, the text falls back to the template's name instead of throwing.
  const daConta = await modelosDeHaPouco(conta).catch(() => [])
  // Name and language must both match, since one name can exist in several languages.
  const achado = daConta.find(({ name, language }) => name === nome && language === idioma)
  if (achado?.category?.toUpperCase() === 'AUTHENTICATION') return 'Código de confirmação'
  return achado ? preencherModelo(lerModelo(achado).corpo, valores) : `Modelo "${nome}"`
}
