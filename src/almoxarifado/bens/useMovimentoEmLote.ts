/*
 * Runs the form that moves several assets at once: hand over, transfer or return. The list of
 * lines belongs to the caller, while this hook holds the form, the message and the saving flag. On
 * each render it pairs lines with assets, splits them into movable and refused, and decides
 * whether the proof collected still covers the movable ones. Confirming checks what is missing,
 * may first open the signing step, and then saves; lines already recorded leave the list.
 */
import { type Dispatch, type SetStateAction, useState } from 'react'
import { novoDocumento } from '@/data/leituras/referencias'
import { usuarioAtual } from '@/sessao/atual'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { AssinaturaColhida } from '../comprovar/CapturaDeAssinatura'
import { registroDaConfirmacao } from '../comprovar/confirmacaoNoPapel'
import type { ResultadoDoPasso } from '../comprovar/decisaoDoRosto'
import type { RegrasDoPatrimonio } from '../patrimonio/regrasDoPatrimonio'
import { pedeRostoNaEntrega } from '../saldos/comprovacao'
import type { Ativo } from '../tipos'
import type { Alvo } from './acoes'
import { pedeFotoDoMomento } from './fotoDoMomento'
import {
  type AcaoDoLote,
  fraseDasFalhas,
  gravarLote,
  type LinhaDoLote,
  pedeCondicao,
  type ResultadoDoLote,
  repartirLote,
} from './moverEmLote'
import { registrarEventoDoAtivo } from './registrarEvento'

export interface PostoDoLote extends Alvo {
  clienteId?: string | null
}

interface Formulario {
  acao: AcaoDoLote
  pessoaId: string
  /** Numa devolução, vazio é o almoxarifado. */
  postoId: string
  observacao: string
  assinatura: AssinaturaColhida | null
  /** Os bens que estavam na lista quando se assinou, ou se mostrou o rosto. */
  provados: readonly string[]
  /**
   * Result of the face or photo step, null until it has been done.
   */
  passo: ResultadoDoPasso | null
  /** Quem recebe já teve onde assinar. */
  assinando: boolean
}

const EM_BRANCO: Formulario = {
  acao: 'entregar',
  pessoaId: '',
  postoId: '',
  observacao: '',
  assinatura: null,
  provados: [],
  passo: null,
  assinando: false,
}

export interface DadosDoLote {
  /** O acervo. */
  ativos: readonly Ativo[]
  /**
   * May name an asset absent from ativos; such a line is left out of naLista and of the split.
   */
  linhas: readonly LinhaDoLote[]
  setLinhas: Dispatch<SetStateAction<LinhaDoLote[]>>
  pessoas: readonly Alvo[]
  postos: readonly PostoDoLote[]
  regras: RegrasDoPatrimonio
  /** Por que não se pode gravar agora. */
  impedimento?: string | null
  aoGravar: (resultado: ResultadoDoLote<ResultadoDoPasso>) => void
}

const FALTA_A_FOTO =
  'Um bem da lista pede a foto do momento. Toque em “Tirar a foto de comprovação” (sem câmera, a janela deixa seguir com o motivo).'

export function useMovimentoEmLote({
  ativos,
  linhas,
  setLinhas,
  pessoas,
  postos,
  regras,
  impedimento,
  aoGravar,
}: DadosDoLote) {
  // One object holds the whole form, so proof and the ids it covers change together.
  const [form, setForm] = useState(EM_BRANCO)
  const [mensagem, setMensagem] = useState('')
  const [gravando, setGravando] = useState(false)
  const { acao, observacao } = form

  const pessoa = pessoas.find(({ id }) => id === form.pessoaId) ?? null
  const posto = postos.find(({ id }) => id === form.postoId) ?? null
  const deEntrega = acao === 'entregar'
  const naLista = linhas.flatMap(linha => {
    const ativo = ativos.find(({ id }) => id === linha.ativoId)
    return ativo ? [{ ativo, linha }] : []
  })
  // The destination is the person for a handover and the post for everything else; null means none
  // was chosen.
  const { podem, recusas } = repartirLote(
    naLista.map(({ ativo }) => ativo),
    acao,
    deEntrega ? pessoa : posto,
    linhas,
  )
  // Quem assinou por dois bens não assinou pelo terceiro, que se leu depois.
  const vale = !(form.assinatura || form.passo) || podem.every(({ id }) => form.provados.includes(id))
  // Proof for A and B stops counting once C becomes movable, and the form then acts as if nothing
  // had been signed. Removing B instead keeps it valid, since A is still covered.
  const { assinatura, passo, assinando } = vale ? form : EM_BRANCO
  const pedeRosto = deEntrega && pedeRostoNaEntrega(regras)
  const pedeFoto = pedeCondicao(acao) && podem.some(ativo => pedeFotoDoMomento(ativo, regras))

  function mudar(campos: Partial<Formulario>) {
    setMensagem('')
    setForm(antes => ({ ...antes, ...campos }))
  }
  // Works on the latest list through the updater, because gravarLote also calls it while saving,
  // when the linhas of this render may be out of date.
  const guardarLinha = (nova: LinhaDoLote) =>
    setLinhas(todas => todas.map(linha => (linha.ativoId === nova.ativoId ? nova : linha)))

  function oQueFalta(): string {
    if (deEntrega && !pessoa) return 'Escolha quem recebe.'
    if (acao === 'transferir' && !posto) return 'Escolha o posto.'
    return pedeFoto && !passo ? FALTA_A_FOTO : ''
  }

  async function gravar() {
    // The confirmation is registered before any asset is recorded, and only if this movement asks
    // for a face or a photo.
    const prova = passo && (pedeRosto || pedeFoto) ? await registroDaConfirmacao('patrimonio', passo) : {}
    const { resultado, falhas } = await gravarLote({
      acao,
      linhas,
      podem,
      passo,
      prova,
      formulario: {
        pessoa,
        posto,
        observacao,
        volta: posto ? 'posto' : 'almoxarifado',
        assinatura: deEntrega ? assinatura?.dataUrl : null,
      },
      autor: usuarioAtual() ?? {},
      loteId: novoDocumento('ativos_eventos').id,
      gravar: registrarEventoDoAtivo,
      aoAndar: guardarLinha,
    })
    if (resultado) aoGravar(resultado)
    // Recorded lines leave, so trying again covers only the rest.
    setLinhas(todas => todas.filter(({ gravado }) => !gravado))
    // With failures or refusals the form keeps its person, post and proof for another try, but the
    // signing step must be opened again. Otherwise it goes blank and only the action stays.
    setForm(antes => (falhas || recusas.size ? { ...antes, assinando: false } : { ...EM_BRANCO, acao }))
    setMensagem(fraseDasFalhas(falhas) ?? '')
  }

  async function confirmar() {
    // Also stops a second click while a save is running.
    if (gravando || impedimento || !podem.length) return
    const falta = oQueFalta()
    if (falta) return setMensagem(falta)
    // A matching face replaces the drawn signature, unless the rules ask for both.
    const bastaORosto = passo?.confirmacao?.resultado === 'confere' && regras.assinaturaNaEntrega !== 'rosto-e-desenho'
    // The first confirmation of a handover only opens the signing step; the next one saves.
    // Writing back the effective proof clears any that no longer covers the list, which would
    // otherwise keep hiding assinando.
    if (deEntrega && !bastaORosto && !assinando) return mudar({ assinatura, passo, assinando: true })
    setGravando(true)
    setMensagem('')
    try {
      await gravar()
    } catch (erro) {
      setMensagem(`Nada foi gravado. ${mensagemDeErro(erro, 'guardar a comprovação')}`)
    } finally {
      setGravando(false)
    }
  }

  return {
    form: { ...form, assinatura, passo, assinando },
    mudar,
    // Keeps the other proof if it still holds, lets the new one override, and ties both to the
    // assets movable right now.
    provar: (prova: Partial<Pick<Formulario, 'assinatura' | 'passo'>>) =>
      mudar({ assinatura, passo, ...prova, provados: podem.map(({ id }) => id) }),
    mensagem: impedimento || mensagem,
    gravando,
    confirmar,
    pessoa,
    naLista,
    podem,
    recusas,
    pedeRosto,
    pedeFoto,
    /** Trocar o estado de um bem, ou tirá-lo da lista. */
    mudarLinha(linha: LinhaDoLote) {
      setMensagem('')
      guardarLinha(linha)
    },
    tirar(ativoId: string) {
      setMensagem('')
      setLinhas(todas => todas.filter(linha => linha.ativoId !== ativoId))
    },
  }
}
