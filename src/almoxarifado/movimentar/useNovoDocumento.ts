/*
 * Keeps the state of a new stock document and takes it from the form to the server or to the
 * device's queue. Saving first waits for the rules of the face step, then checks the form errors,
 * asks about a missing signature, and only then sends. The answer's type decides the callback: a
 * document goes to aoGravar, a label to aoFicarNaFila. The key stays the same through repeated
 * attempts, and only salvarComoOutro replaces it.
 */
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { quemEstaAqui } from '@/data/offline/quemEstaAqui'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import type { AssinaturaColhida } from '../comprovar/CapturaDeAssinatura'
import { useRostoNoAlmox } from '../comprovar/useRostoNoAlmox'
import type { CadastroDoAlmox } from '../dados/useCadastroDoAlmox'
import {
  chamarAlmoxarifado,
  destinoNaFila,
  documentoJaGravado,
  ehFaltaDeRede,
  type JaGravado,
} from '../saldos/chamarAlmoxarifado'
import { guardarDocumentoNaFila, novaChaveDoDocumento } from '../saldos/filaDeDocumentos'
import { localCentralDoAlmoxarifado } from '../saldos/locais'
import type { DestinoDoAlmoxarifado, DocumentoDoAlmoxarifado, TipoDeMovimentoDoAlmoxarifado } from '../tiposDoMaterial'
import { type ContextoDoCarrinho, type LinhaDoCarrinho, paraOutroDestino, resumoDoCarrinho } from './carrinho'
import {
  documentoDoFormulario,
  errosDoDocumento,
  type FormularioDoDocumento,
  pedeAssinatura,
} from './documentoDoFormulario'
import { TITULOS_DO_FORMULARIO } from './titulosDoFormulario'
import type { DestinosDoAlmoxarifado } from './useDestinosDoAlmoxarifado'

/** O que se entrega de uma requisição já aprovada. */
export interface AtendimentoDaRequisicao {
  /**
   * The one field of this type that the hook reads; it travels with the document sent.
   */
  requisicaoId: string
  /** Por item e tamanho (`chaveDaLinha`). */
  reserva: ReadonlyMap<string, number>
  /** O que falta entregar, pela chave da linha. */
  teto: ReadonlyMap<string, number>
}

/**
 * Starting values. What is left out falls back to the central store, no recipient, an empty reason
 * and no lines.
 */
export interface InicioDoDocumento {
  localId?: string
  destino?: DestinoDoAlmoxarifado | null
  linhas?: readonly LinhaDoCarrinho[]
  motivo?: string
}

/**
 * Leaving out aoFicarNaFila turns the queue off: no time limit is passed to the call, and a
 * network failure is shown as an error.
 */
export interface PedidoDeDocumento {
  tipo: TipoDeMovimentoDoAlmoxarifado
  cadastro: CadastroDoAlmox
  inicio?: InicioDoDocumento
  atendimento?: AtendimentoDaRequisicao
  aoFechar: () => void
  aoGravar: (documento: DocumentoDoAlmoxarifado) => void
  /** Com ele, o que o sinal não deixa sair espera neste aparelho. */
  aoFicarNaFila?: (rotulo: string) => void
}

/** Com um sinal que não leva nada, quem recebe não espera: o documento vai para a fila, com a mesma chave. */
const PACIENCIA_MS = 20_000

const SEM_ASSINATURA = {
  titulo: 'Gravar sem a assinatura?',
  tom: 'atencao',
  mensagem:
    'Quem recebe EPI, uniforme ou material emprestado assina a entrega. Sem a assinatura aqui, imprima o comprovante e colha-a no papel.',
  confirmar: 'Gravar e assinar no papel',
  cancelar: 'Voltar e assinar',
} as const

export function useNovoDocumento(pedido: PedidoDeDocumento & { destinos: DestinosDoAlmoxarifado }) {
  const { tipo, cadastro, inicio = {}, atendimento, destinos, aoGravar, aoFicarNaFila } = pedido
  // The function is passed without being called, so the key kept in state is made on the first
  // render and not on each one.
  const [chave, setChave] = useState(novaChaveDoDocumento)
  const { form, mudar, alterado } = useRascunho<FormularioDoDocumento>(() => ({
    localId: inicio.localId ?? localCentralDoAlmoxarifado.id,
    localDestinoId: '',
    destino: inicio.destino ?? null,
    motivo: inicio.motivo ?? '',
    observacao: '',
    fornecedorId: '',
    notaFiscal: '',
    orientacaoPor: '',
    linhas: inicio.linhas ?? [],
  }))
  const [assinatura, setAssinatura] = useState<AssinaturaColhida | null>(null)
  const [erro, setErro] = useState('')
  const [jaGravado, setJaGravado] = useState<JaGravado | null>(null)
  const { gravar, gravando } = useGravacao({ frase: falha => (falha as Error).message, mostrarErro: setErro })

  const { destino, linhas } = form
  const { itensPorId, saldos, tamanhosPorPessoa } = cadastro
  // Null when the recipient isn't a person, and then the freelancer and signature questions below
  // are both false.
  const pessoaId = destino?.tipo === 'pessoa' ? destino.funcionarioId : null
  const paraFreelancer = !!pessoaId && destinos.ehFreelancer(pessoaId)
  // Only an exit to a person can ask for a signature, and then only if its lines call for one.
  const precisaAssinatura = tipo === 'saida' && !!pessoaId && pedeAssinatura(linhas, itensPorId)
  const rosto = useRostoNoAlmox({ tipo, paraPessoa: !!pessoaId, precisaAssinatura, nomeDeQuemRecebe: destino?.nome })
  const { erros, cobrarErros } = useErrosDoFormulario<string>(() => ({
    ...errosDoDocumento(tipo, form, cadastro, { paraFreelancer }),
    rosto: rosto.faltaDoPasso,
  }))

  // Merges into the current state, so two changes in a row don't undo each other.
  const trocar = (campos: Partial<FormularioDoDocumento>) => mudar(atual => ({ ...atual, ...campos }))

  function trocarDestino(novo: DestinoDoAlmoxarifado | null) {
    // Built with the new recipient, because form still holds the old one during this call. The
    // lines are then recalculated for that person or site, and both change together.
    const contexto: ContextoDoCarrinho = { tipo, destino: novo, hoje: hoje(), saldos, tamanhosPorPessoa }
    trocar({ destino: novo, linhas: paraOutroDestino(linhas, itensPorId, contexto) })
    // A prova era de quem ia receber antes.
    rosto.setPasso(null)
    setAssinatura(null)
  }

  // Resolves to the saved document, or to a label when it went to the queue; salvar tells them
  // apart by typeof. Other failures are thrown.
  async function enviar(comChave: string): Promise<DocumentoDoAlmoxarifado | string> {
    // Read before the first await, so the queue entry is tied to who was here when sending began,
    // even if that changes during the wait.
    const autor = quemEstaAqui()
    // A drawing made earlier is left behind if the face step no longer asks for one now.
    const desenho = rosto.desenhoAgora ? assinatura : null
    // The order matters, since later spreads overwrite earlier fields. A condition that fails
    // spreads nothing, so requisicaoId and assinadoPeloRosto are absent rather than false; the
    // latter also needs a face result of 'confere'.
    const documento = {
      ...documentoDoFormulario(tipo, form, comChave, desenho),
      ...(atendimento && { requisicaoId: atendimento.requisicaoId }),
      ...(await rosto.registro()),
      ...(rosto.rostoNaEntrega &&
        rosto.passo?.confirmacao?.resultado === 'confere' && { assinadoPeloRosto: true as const }),
    }
    try {
      return await chamarAlmoxarifado({ acao: 'documento', documento }, aoFicarNaFila && { prazoMs: PACIENCIA_MS })
    } catch (falha) {
      // Only a lack of network leads to the queue. A refusal by the server must reach the user,
      // since sending it again later wouldn't cure it.
      if (!aoFicarNaFila || !ehFaltaDeRede(falha)) throw falha
      // Gives a label such as 'Nova saída · name · 1 item · 1 unidade'; without a recipient the
      // middle part simply drops out.
      const partes = [TITULOS_DO_FORMULARIO[tipo].titulo, destino?.nome, resumoDoCarrinho(linhas)]
      const rotulo = partes.filter(Boolean).join(' · ')
      const naFila = documento.destino && destino && { destino: destinoNaFila(destino) }
      await guardarDocumentoNaFila({ ...documento, ...naFila }, rotulo, autor)
      return rotulo
    }
  }

  // The key can be handed in because setChave takes effect on the next render, and this closure
  // would still see the old one.
  async function salvar(comChave = chave) {
    if (cobrarErros()) return
    // A missing drawing isn't a form error: it can be collected on paper, so it only asks for
    // confirmation, and saying no stops before anything is sent.
    const falta = precisaAssinatura && rosto.desenhoAgora && !assinatura
    if (falta && !(await pedirConfirmacao(SEM_ASSINATURA))) return
    setJaGravado(null)
    let resposta: DocumentoDoAlmoxarifado | string = ''
    const feito = await gravar(async () => {
      try {
        resposta = await enviar(comChave)
      } catch (falha) {
        // Notes whether the failure tells of a document already saved, then throws again so that
        // gravar still treats the attempt as failed.
        setJaGravado(documentoJaGravado(falha))
        throw falha
      }
      return ''
    })
    // After a failure neither callback runs, and the form stays filled for another try.
    if (!feito) return
    if (typeof resposta === 'string') aoFicarNaFila?.(resposta)
    else aoGravar(resposta)
  }

  // Does nothing itself beyond waiting for the reading. Run inside gravar, it makes a failed
  // reading show up in erro like a failed save.
  const lerRegras = useDepoisDeLer(rosto.leitura, () => '')
  const salvarLido = useDepoisDeLer(rosto.leitura, salvar)
  async function salvarDepoisDeLer(comChave?: string) {
    // With the reading done, it goes straight to saving; otherwise it waits first, and gives up if
    // the wait fails.
    if (!rosto.leitura.carregando || (await gravar(lerRegras))) await salvarLido(comChave)
  }

  return {
    form,
    trocar,
    trocarDestino,
    alterado: alterado || !!assinatura || !!rosto.passo,
    paraFreelancer,
    precisaAssinatura,
    rosto,
    assinatura,
    setAssinatura,
    erros,
    erro,
    /** O documento que a resposta perdida escondeu. */
    jaGravado,
    gravando,
    // Wrapped in a function without parameters, so a click event can't be taken for the key.
    salvar: () => salvarDepoisDeLer(),
    /** Depois de conferir o que já estava gravado: o que está aqui é outro documento. */
    salvarComoOutro() {
      // The new key goes both to the state, for later attempts, and straight into this save.
      const nova = novaChaveDoDocumento()
      setChave(nova)
      return salvarDepoisDeLer(nova)
    },
  }
}
