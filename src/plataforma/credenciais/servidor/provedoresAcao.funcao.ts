/*
 * Lists the cloud certificate providers, saves the credentials of one of them and sets the docMdp
 * choice. The view joins the official table on disk with the records in the vault, and saving
 * starts from that same view, so a provider can be edited only if it appears there. All records
 * share one vault entry, which is why a save reads, merges, checks and writes inside one
 * transaction. Whatever the action, the answer is the full state, read again at the end.
 */
import { readFile } from 'node:fs/promises'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import {
  PROVEDORES_NO_COFRE,
  type ProvedorDeNuvem as ProvedorParaAssinar,
} from '@/assinaturas/certificado/servidor/provedoresDeNuvem'
import { ENDERECO_DA_VOLTA } from '@/assinaturas/certificado/voltaDaNuvem'
import { DOC_MDP, type DocMdp } from '@/assinaturas/selar/docMdp'
import { AJUSTES_DO_LACRE, lerDocMdp } from '@/assinaturas/selar/servidor/lacreDaPlataforma'
import { juntarEdicao } from '@/data/servidor/juntarEdicao'
import { arquivoDaTabela } from '@/data/servidor/tabelas/carregarTabelas'
import type { TabelaDosProvedores } from '@/data/tabelas/carregadas'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { cuidaDaPlataforma } from '@/sessao/permissoes/ator'
import {
  type AmbienteDoProvedor,
  errosDoProvedor,
  type ProvedorDeNuvem,
  type SituacaoDosProvedores,
} from '../provedores'
import { seAbrir } from './seAbrir'

/** `endereco` é o que vale agora, do ambiente escolhido: é só ele que quem assina lê. */
interface ProvedorGuardado extends ProvedorParaAssinar {
  ambiente: AmbienteDoProvedor
  uriHomologacao: string
}

type ComCofre = Pick<Contexto, 'banco' | 'cofre' | 'ajustes'>

const VISIVEL_DO_SEGREDO = 4
/** De um segredo curto, o fim já seria uma boa parte. */
const dicaDo = (segredo: string): string =>
  segredo.length >= 4 * VISIVEL_DO_SEGREDO ? `termina em ${segredo.slice(-VISIVEL_DO_SEGREDO)}` : '••••'

const semBarraNoFim = (endereco: string): string => endereco.trim().replace(/\/+$/, '')

async function listaOficial({ dados }: Contexto['ajustes']): Promise<TabelaDosProvedores | null> {
  // A file that cannot be read counts as no list and gives null; a file with broken JSON still
  // throws.
  const texto = dados && (await readFile(arquivoDaTabela(dados, 'psc'), 'utf8').catch(() => ''))
  return texto ? JSON.parse(texto) : null
}

const lerGuardados = async ({ cofre }: ComCofre, de?: Banco | Transacao): Promise<ProvedorGuardado[]> =>
  (await seAbrir(cofre.ler<ProvedorGuardado[]>('', PROVEDORES_NO_COFRE, de))) ?? []

/**
 * Pass the transaction when saving, so that the records are read within it; without one they are
 * read on their own.
 */
async function situacaoDosProvedores(contexto: ComCofre, de?: Transacao): Promise<SituacaoDosProvedores> {
  const lista = await listaOficial(contexto.ajustes)
  const guardados = await lerGuardados(contexto, de)
  const daLista = lista?.provedores ?? []
  // Stored providers whose code is no longer in the list. They get an empty uriBase below, which
  // is what stops them from being switched on in production.
  const fora = guardados.filter(({ id }) => !daLista.some(({ codigo }) => codigo === id))
  const todos = [
    ...daLista,
    // Continua ligado até que alguém o desligue: tem de se ver.
    ...fora.map(({ id, nome }) => ({ codigo: id, servico: nome, marca: '', empresa: '', endereco: '' })),
  ]
  return {
    pscs: todos.map(({ codigo, servico, marca, empresa, endereco }): ProvedorDeNuvem => {
      const guardado = guardados.find(({ id }) => id === codigo)
      return {
        id: codigo,
        servico,
        marca,
        empresa,
        ligado: guardado?.ligado ?? false,
        ambiente: guardado?.ambiente ?? 'homologacao',
        segredoGuardado: !!guardado?.clientSecret,
        dicaDoSegredo: guardado?.clientSecret ? dicaDo(guardado.clientSecret) : '',
        clientId: guardado?.clientId ?? '',
        uriHomologacao: guardado?.uriHomologacao ?? '',
        uriBase: endereco,
      }
    }),
    lpsc: lista && { emitidaEm: lista.emitidaEm, assinadaPor: lista.assinadaPor, proxima: lista.proxima },
    docMdp: await lerDocMdp(contexto),
    retorno: contexto.ajustes.enderecoPublico ? `${contexto.ajustes.enderecoPublico}${ENDERECO_DA_VOLTA}` : '',
  }
}

const texto = (maximo: number) => z.string().trim().max(maximo)

const formulario = z.object({
  ligado: z.boolean(),
  clientId: texto(300),
  clientSecret: texto(1_000),
  ambiente: z.enum(['homologacao', 'producao']),
  uriHomologacao: texto(500),
})

export default funcao({
  entrada: z.discriminatedUnion('acao', [
    z.object({ acao: z.literal('situacao') }),
    z.object({ acao: z.literal('docMdp'), docMdp: z.enum(Object.keys(DOC_MDP) as DocMdp[]) }),
    formulario.extend({ acao: z.literal('salvar'), psc: texto(100), aoAbrir: formulario.optional() }),
  ]),
  quem: cuidaDaPlataforma,
  async executar(pedido, contexto) {
    const { banco, cofre } = contexto
    if (pedido.acao === 'docMdp') await banco.mesclar(AJUSTES_DO_LACRE, { docMdp: pedido.docMdp })
    if (pedido.acao === 'salvar')
      await banco.transacao(async t => {
        const { psc, aoAbrir } = pedido
        const provedor = (await situacaoDosProvedores(contexto, t)).pscs.find(({ id }) => id === psc)
        if (!provedor) throw recusa('Este provedor não está na lista oficial carregada neste servidor.')
        // Parsing drops the fields that are not part of the form. The secret is put in as blank
        // because the view does not carry it.
        const guardado = formulario.parse({ ...provedor, clientSecret: '' })
        // Fields the user did not change since opening the form take the stored value, so an old
        // page does not undo someone else's edit.
        const juntado = juntarEdicao(aoAbrir, formulario.parse(pedido), guardado)
        // The checks run on the merged form, not on the request, because a merge can combine
        // values that nobody typed together.
        recusarSe(primeiroErro(errosDoProvedor(juntado, provedor)))
        const { ligado, clientId, clientSecret, ambiente } = juntado
        const guardados = await lerGuardados(contexto, t)
        const uriHomologacao = semBarraNoFim(juntado.uriHomologacao)
        // endereco is settled here from the chosen environment, while uriHomologacao is kept as
        // well, so that switching to production does not lose the test address. A blank secret
        // falls back to the stored one, or to blank if there is none.
        const novo: ProvedorGuardado = {
          id: psc,
          nome: provedor.marca || provedor.servico,
          ligado,
          endereco: ambiente === 'producao' ? semBarraNoFim(provedor.uriBase) : uriHomologacao,
          clientId,
          clientSecret: clientSecret || (guardados.find(({ id }) => id === psc)?.clientSecret ?? ''),
          ambiente,
          uriHomologacao,
        }
        // Replaces the provider's old record, if any, and leaves the others as they were read.
        await cofre.guardar('', PROVEDORES_NO_COFRE, [...guardados.filter(({ id }) => id !== psc), novo], t)
      })
    return situacaoDosProvedores(contexto)
  },
})
