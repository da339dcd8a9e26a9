/*
 * Gives the screen three actions on a stored statement: attach its PDF, write a note on it, and
 * delete it. The PDF and the note are saved straight on the item and then logged as activity,
 * while deletion goes through the reconciliation service, which may refuse. Short results go out
 * as toasts; a failed deletion is kept in recusa so that it stays readable.
 */
import { useState } from 'react'
import { enviarExtrato } from '@/data/arquivos/envios'
import { updateItem } from '@/data/gravacao/itens'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { mensagemDeErro, motivoDoErro } from '@/sessao/erros/frases'
import { motivoValido } from '../casar/linha'
import { RecusaDaConciliacao } from '../casar/recusa'
import { servicoDeConciliacao } from '../casar/servicoDeConciliacao'
import type { ExtratoImportado } from '../tipos'
import { dadosDoGuardado, tipoDoArquivo } from './arquivoDoExtrato'
import { deAte } from './contaDoExtrato'
import { useRegistroDeAtividade } from './useRegistroDeAtividade'

const PDF = 'application/pdf'
/**
 * Shared by the dialog and by the cut before saving, so both keep the same limit.
 */
const LETRAS_DA_OBSERVACAO = 500

const detalhesDe = (guardado: ExtratoImportado) => [
  { rotulo: 'Conta', valor: guardado.contaApelido || guardado.contaId },
  { rotulo: 'Arquivo', valor: guardado.nomeArquivo },
  { rotulo: 'Período', valor: deAte(guardado) },
]

/**
 * The dialog opens with the current note, so confirming a blank field is a deliberate deletion of
 * it.
 */
const pedirAObservacao = (guardado: ExtratoImportado) =>
  pedirTexto({
    titulo: guardado.observacao ? 'Editar a observação do extrato' : 'Escrever uma observação no extrato',
    tom: 'info',
    detalhes: detalhesDe(guardado),
    rotulo: 'Observação',
    ajuda: 'Fica no histórico do extrato e no registro de atividades. Deixe em branco para apagar a observação.',
    inicial: guardado.observacao,
    maximo: LETRAS_DA_OBSERVACAO,
    confirmar: 'Salvar a observação',
  })

/**
 * The dialog limits the length but not the minimum; excluirExtratoGuardado checks afterwards that
 * the reason is good enough.
 */
const pedirOMotivo = (guardado: ExtratoImportado) =>
  pedirTexto({
    titulo: 'Excluir este extrato?',
    tom: 'perigo',
    detalhes: [...detalhesDe(guardado), { rotulo: 'Lançamentos', valor: guardado.transacoes ?? '—' }],
    rotulo: 'Por que excluir? (fica registrado)',
    ajuda:
      'O que acontece: o extrato sai da conferência (a data "conferido até", a faixa de extrato atrasado e os saldos voltam a não contar com ele), as linhas pendentes dele saem da fila de conciliação e o mesmo arquivo pode ser importado de novo, na conta certa. O registro fica no histórico como excluído, com o seu nome e o motivo — nada some sem rastro. Se alguma linha deste extrato já foi conciliada, o sistema mostra quais: desfaça-as na conciliação antes.',
    maximo: 300,
    confirmar: 'Excluir o extrato',
  })

export function useAcoesDoGuardado(guardado: ExtratoImportado) {
  const notificar = useToast()
  const registrar = useRegistroDeAtividade()
  const [enviando, setEnviando] = useState(false)
  /** A recusa lista as linhas a desfazer: é longa demais para um aviso que some. */
  const [recusa, setRecusa] = useState('')
  // Takes just the changed fields, so the note and the PDF can be saved independently of each
  // other.
  const mudar = (campos: Partial<ExtratoImportado>) => updateItem('extratos_importados', guardado.id, campos)

  // The order matters: the upload must finish first because it yields the url and path saved on
  // the item, and the activity is logged after both have succeeded.
  async function anexarPdfDoExtrato(arquivo: File) {
    if (tipoDoArquivo(arquivo) !== PDF) return notificar('Anexe o extrato em PDF.', 'error')
    const { name: nome } = arquivo
    setEnviando(true)
    try {
      const { url, path } = await enviarExtrato(guardado.contaId, arquivo, nome, PDF)
      await mudar({ pdfUrl: url, pdfPath: path, pdfNome: nome })
      notificar(`PDF do extrato anexado: ${nome}`)
      // The guardado held by this call still has the earlier PDF, which lets the log say which
      // file was replaced even though the new name is already saved.
      const detalhe = guardado.pdfUrl ? `trocou ${guardado.pdfNome || 'o PDF anterior'} por ${nome}` : nome
      registrar('anexou-pdf', dadosDoGuardado(guardado), detalhe)
    } catch (erro) {
      notificar(mensagemDeErro(erro, 'anexar o PDF'), 'error')
    }
    // Reached on success and on failure alike, since the catch does not rethrow. The early return
    // for a file that is not a PDF comes before the flag is set.
    setEnviando(false)
  }

  async function escreverObservacaoDoExtrato() {
    // Cancelling gives null, which the optional chain turns into undefined and the next line
    // treats as no action. A blank answer is different: it becomes an empty note and is saved,
    // which clears the old one.
    const observacao = (await pedirAObservacao(guardado))?.trim().slice(0, LETRAS_DA_OBSERVACAO)
    if (observacao === undefined) return
    try {
      await mudar({ observacao })
      notificar('Observação salva.')
      // An empty note is logged as a deletion, since otherwise the entry would have no detail.
      registrar('observacao', dadosDoGuardado(guardado), observacao || 'apagou a observação')
    } catch (erro) {
      notificar(`Não consegui salvar a observação: ${motivoDoErro(erro)}.`, 'error')
    }
  }

  async function excluirExtratoGuardado() {
    const escrito = await pedirOMotivo(guardado)
    // Cancelling ends here silently, while a reason that is too short gets a toast. Neither
    // touches a refusal already on screen.
    if (escrito === null) return
    const motivo = motivoValido(escrito)
    if (!motivo)
      return notificar(
        'Escreva o motivo (pelo menos 5 letras) — é ele que explica a exclusão para quem vier depois.',
        'error',
      )
    // Cleared before the new attempt, so a message left in recusa belongs to the latest deletion
    // tried.
    setRecusa('')
    try {
      // Zero lines removed adds no sentence to the toast, and the closing of the queue is
      // mentioned just when it happened.
      const { retiradas, encerrouAFila } = await servicoDeConciliacao.excluirExtrato({ extratoId: guardado.id, motivo })
      const linhas = retiradas ? ` ${retiradas} linha(s) pendente(s) saíram da fila.` : ''
      const fila = encerrouAFila ? ' A fila deste extrato foi encerrada.' : ''
      notificar(
        `Extrato excluído.${linhas}${fila} Se o saldo da conta foi atualizado por este arquivo, confira em Contas & Saldos.`,
      )
    } catch (erro) {
      // A refusal by the service already explains itself and is shown word for word; other errors
      // are wrapped with their reason.
      setRecusa(
        erro instanceof RecusaDaConciliacao
          ? erro.message
          : `Não consegui excluir o extrato: ${motivoDoErro(erro)}. Nada foi gravado pela metade.`,
      )
    }
  }

  return { enviando, recusa, anexarPdfDoExtrato, escreverObservacaoDoExtrato, excluirExtratoGuardado }
}
