/*
 * Holds the choices of a bulk signature send and derives from them, on each render, the fixed
 * signers, the recipient count, the shared part of the documents and what still blocks a step. The
 * choices sit in one state object, with the step and the batch id beside it. Changes to the
 * recipients go through mudar and keep the batch id, while changes to the document go through
 * mudarDocumento and renew it. useQuemRecebe turns the choices into people, and conferir, called
 * on demand, crosses them with the texts, the fixed signers and the documents already sent.
 */
import { useState } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { ehEnderecoInterno } from '@/shell/entrada/enderecoInterno'
import { marcaDaEmpresa } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { prazoDoDocumento } from '../ajustes/config'
import { useSetoresDeAssinatura } from '../ajustes/useConfigAssinaturas'
import { novoIdLocal } from '../envelope/pedido'
import { comModelo, papelDeQuemRecebe } from '../enviar/modeloNoEnvio'
import type { Capacidades } from '../enviar/pessoaDoEnvio'
import { type RascunhoDoEnvio, rascunhoNovo, tituloDoArquivo } from '../enviar/rascunho'
import { camposLivres } from '../modelos/camposDaFicha'
import { useBaseDaFicha } from '../modelos/useBaseDaFicha'
import type { AssinaturasConfig, ModeloDeAssinatura, PessoaDoEnvio } from '../tipos'
import { useDocumentos } from '../useDocumentos'
import { conferirDestinatarios } from './conferirDestinatarios'
import type { DocumentosDoLote, PdfDoLote } from './documentoDoLote'
import { FILTROS_PADRAO_DO_LOTE } from './escolherFichas'
import { aindaServe, separarQuemJaRecebeu } from './jaReceberam'
import { type EscolhaDoPapel, papelFixo } from './papeisFixos'
import { type EscolhaDeQuemRecebe, useQuemRecebe } from './useQuemRecebe'

export const PASSOS_DO_ENVIO_EM_MASSA = ['Documento', 'Quem recebe', 'Conferir', 'Enviar'] as const
/**
 * Each number is the position of its name in PASSOS_DO_ENVIO_EM_MASSA and also the index into
 * faltaNoPasso, so the three have to change together.
 */
export const PASSO_DO_LOTE = { documento: 0, quemRecebe: 1, conferir: 2, enviar: 3 } as const

const PARA_CADA_UM = ' — {{nome}}'

interface Escolhas extends EscolhaDeQuemRecebe {
  /**
   * usarModelo clears pdf and usarPdf clears modelo, so choosing one through them drops the other.
   */
  modelo: ModeloDeAssinatura | null
  pdf: PdfDoLote | null
  /** O que é igual em todos os documentos. */
  rascunho: RascunhoDoEnvio
  livres: Record<string, string>
  /** Em nome de quem sai o documento de quem não é colaborador. */
  empresaId: string
  /** O id do papel → quem o preenche. */
  papeis: Record<string, EscolhaDoPapel>
  /** Quem mais assina todos, pela empresa. */
  extras: PessoaDoEnvio[]
}

/**
 * A title already there wins; a blank one is built from the name, so "Termo" becomes "Termo —
 * {{nome}}".
 */
const comTitulo = (rascunho: RascunhoDoEnvio, nome: string): RascunhoDoEnvio =>
  rascunho.titulo.trim() ? rascunho : { ...rascunho, titulo: nome + PARA_CADA_UM }

interface Opcoes {
  config: AssinaturasConfig
  capacidades: Capacidades
  modelos: readonly ModeloDeAssinatura[]
  /** O modelo com que se chegou aqui. */
  modeloId: string
}

/** O que se monta até enviar um lote: o documento, quem o recebe e o que impede cada um. */
export function useLote({ config, capacidades, modelos, modeloId }: Opcoes) {
  const { profile, user } = useAuth()
  const { empresaSelecionada } = useEmpresa()
  const identidade = useIdentidadeVisual()
  const base = useBaseDaFicha(true)
  const { setores, ...leituraDosSetores } = useSetoresDeAssinatura()
  const contatos = useCollection('assinaturas_contatos')
  const grupos = useCollection('assinaturas_grupos')
  const documentos = useDocumentos()
  const [passo, setPasso] = useState<number>(PASSO_DO_LOTE.documento)

  // Returns only the part of the choices that depends on the model, starting from a new draft. It
  // serves both the initial state and a later change of model.
  const usarModelo = (modelo: ModeloDeAssinatura | null) => {
    const novo = comModelo(rascunhoNovo(config), modelo, true)
    return { modelo, pdf: null, papeis: {}, rascunho: modelo ? comTitulo(novo, modelo.nome) : novo }
  }
  const [escolhas, setEscolhas] = useState<Escolhas>(() => ({
    ...usarModelo(modelos.find(({ id }) => id === modeloId) ?? null),
    livres: {},
    fonte: 'colaboradores',
    filtro: FILTROS_PADRAO_DO_LOTE,
    tirados: new Set(),
    grupoId: '',
    planilha: '',
    empresaId: empresaSelecionada ?? '',
    extras: [],
  }))
  const [loteId, setLoteId] = useState(() => novoIdLocal('lote'))
  const { modelo, pdf, rascunho, livres, fonte, papeis, extras } = escolhas

  const { empresasAtivas } = base
  // With a single active company there is nothing to choose, so it overrides the stored id, even
  // an empty one.
  const empresaId = empresasAtivas.length === 1 ? empresasAtivas[0]!.id : escolhas.empresaId
  const mudar = (mudanca: Partial<Escolhas>) => setEscolhas(atuais => ({ ...atuais, ...mudanca }))

  /** Outro documento é outro lote: quem recebeu o anterior pode receber este. */
  function mudarDocumento(mudanca: Partial<Pick<Escolhas, 'modelo' | 'pdf' | 'rascunho' | 'papeis'>>) {
    setLoteId(novoIdLocal('lote'))
    mudar(mudanca)
  }

  const doPapel = modelo ? papelDeQuemRecebe(modelo) : undefined
  const como = { config, capacidades }
  const cadastro = {
    contatos: contatos.data,
    fichaPorId: base.fichaPorId,
    setores,
    eu: { nome: profile?.nome ?? '', email: user?.email, entraPorNomeDeUsuario: ehEnderecoInterno(user?.email) },
  }
  // The recipient's role is left out, since each document has a different person in it; the other
  // roles are filled once for the whole batch.
  const fixos = (modelo?.papeis ?? [])
    .filter(({ id }) => id !== doPapel?.id)
    .map(papel => papelFixo(papel, papeis[papel.id], cadastro, como))

  const quem = useQuemRecebe(escolhas, base, contatos.data)
  const { quantos, daPlanilha } = quem

  const textos = [rascunho.titulo, modelo?.texto?.titulo ?? '', modelo?.texto?.corpo ?? '']

  // What remains of the draft goes into base. There lembreteACadaDias comes after the spread, so
  // its zero replaces the draft's value.
  const { arquivos: _, pessoas: __, campos: ___, ...opcoes } = rascunho
  const lote: DocumentosDoLote & { base: { loteId: string } } = {
    base: { ...opcoes, lembreteACadaDias: 0, loteId },
    modelo,
    pdf,
    fixos: fixos.flatMap(({ pessoa }) => pessoa ?? []),
    extras,
    // An employee's document carries the brand of the company in their ficha; anyone else's
    // carries that of the company chosen for the batch.
    marcaDe: ({ funcionarioId }) => {
      const escolhida = base.empresas.find(({ id }) => id === empresaId)
      return marcaDaEmpresa(funcionarioId ? base.empresaDaFicha(funcionarioId) : escolhida, identidade)
    },
  }

  /** Uma conta sobre todos: faz-se ao chegar à conferência, e não a cada tecla. */
  function conferir() {
    // One instant serves both the check below and separarQuemJaRecebeu, so both judge the
    // documents at the same moment. Since conferir may set state, it belongs in an event handler
    // and not in the render.
    const agora = agoraEmISO()
    // Num lote, a mesma pessoa tem um documento só: no lugar do que se cancelou, o servidor devolveria o próprio.
    if (documentos.data.some(documento => documento.loteId === loteId && !aindaServe(documento, agora)))
      setLoteId(novoIdLocal('lote'))
    return separarQuemJaRecebeu(
      conferirDestinatarios({
        destinatarios: quem.destinatarios({ ...como, papel: doPapel }, empresaId),
        livres,
        textos,
        base: lote.base,
        fixos: [...lote.fixos, ...extras],
        canaisDisponiveis: capacidades,
      }),
      rascunho.titulo,
      documentos.data,
      agora,
    )
  }

  // One list per step, in step order, holding only what is missing. Without the documents already
  // sent nobody can tell who has received this one, so a failed read blocks the step.
  const faltaNoPasso = [
    [!modelo && !pdf && 'Escolha um modelo ou um PDF.', !rascunho.titulo.trim() && 'Dê um título ao documento.'],
    [
      !quantos && 'Escolha quem vai receber.',
      !capacidades && 'Espere: consultando o que este ambiente consegue enviar.',
      !!documentos.erro && 'Não consegui ver quem já recebeu este documento. Recarregue a página e tente de novo.',
    ],
  ].map(faltas => faltas.filter(falta => falta !== false))

  return {
    ...escolhas,
    empresaId,
    mudar,
    usarModelo: (id: string) => mudarDocumento(usarModelo(modelos.find(um => um.id === id) ?? null)),
    // Coming from a model, the draft starts afresh so that nothing of the model stays in it;
    // otherwise it is kept, along with a title already filled in.
    usarPdf: (novo: PdfDoLote) =>
      mudarDocumento({
        modelo: null,
        pdf: novo,
        papeis: {},
        rascunho: comTitulo(modelo ? rascunhoNovo(config) : rascunho, tituloDoArquivo(novo.nome)),
      }),
    mudarRascunho(mudanca: Partial<RascunhoDoEnvio>) {
      const novo = { ...rascunho, ...mudanca }
      // O prazo em que ninguém mexeu acompanha o tipo do documento.
      const ehODoTipo = rascunho.prazoDias === prazoDoDocumento(config, rascunho)
      // Say the type's deadline goes from 15 to 30 days: a draft still at 15 moves to 30, and one
      // set to 10 stays at 10. A prazoDias in the change itself wins over both.
      const prazoDias = mudanca.prazoDias ?? (ehODoTipo ? prazoDoDocumento(config, novo) : rascunho.prazoDias)
      mudarDocumento({ rascunho: { ...novo, prazoDias } })
    },
    livresDoTexto: camposLivres(textos.join(' ')),
    base,
    setores,
    leituraDosSetores,
    contatos: contatos.data,
    grupos: grupos.data,
    ...juntarLeituras(base, contatos, grupos, documentos),
    selecao: quem.selecao,
    escolhidos: quem.escolhidos,
    daPlanilha,
    /** As que não chegaram a ser de ninguém: o resultado também conta delas. */
    linhasRecusadas: fonte === 'planilha' ? daPlanilha.problemas : [],
    fixos,
    quantos,
    lote,
    conferir,
    passo,
    irPara: setPasso,
    // destino itself is excluded: going to step 2 asks for what steps 0 and 1 lack, and going to
    // step 0 asks for nothing.
    faltaAntesDe: (destino: number) => faltaNoPasso.slice(0, destino).flat(),
  }
}

export type Lote = ReturnType<typeof useLote>
