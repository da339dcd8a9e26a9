/*
 * Five dialogs over one invoice: undoing its receipts, marking it contested, recording a note
 * issued elsewhere, attaching a file, and agreeing a pause or a payment promise. Each keeps its
 * fields in local state and hands a `fazer` function to `JanelaDeAcaoDaFatura` as the main action.
 * `fazer` resolves to the text of what was done, resolves to nothing when the form still has
 * errors, and rejects when a call it awaits fails. The undo goes through `acaoDaFatura`, the pause
 * through `gravarAcompanhamento`, and the other three patch the `faturas` record with
 * `updateItem`.
 */
import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { CampoDeAnexo } from '@/data/arquivos/CampoDeAnexo'
import { enviarAnexoDaFatura } from '@/data/arquivos/envios'
import { hoje } from '@/data/calendario/fuso'
import { updateItem } from '@/data/gravacao/itens'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { motivoBasta } from '../aprovar/alcadaDoFaturamento'
import { type Combinado, gravarAcompanhamento } from '../cobrar/acompanhamento'
import { notaFiscalExterna } from '../cobrar/contasAReceber'
import { acaoDaFatura } from '../fatura/acaoDaFatura'
import { recebidoDaFatura } from '../fatura/dinheiroDaFatura'
import { JanelaDeAcaoDaFatura, type PropsDaJanelaDaFatura } from './JanelaDeAcaoDaFatura'

export function JanelaDoEstorno({ fatura, aoFechar }: PropsDaJanelaDaFatura) {
  const [motivo, setMotivo] = useState('')
  // The same figure is shown in the text below and sent with the request, so what is asked for
  // carries the amount the person had on screen when confirming.
  const recebidoVistoCentavos = recebidoDaFatura(fatura)
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    motivo: !motivoBasta(motivo) && 'Escreva o motivo do estorno (fica na trilha).',
  }))
  async function fazer() {
    // A true result means the form has errors: `fazer` then ends without a text and no request is
    // made.
    if (cobrarErros()) return
    const pedido = { acao: 'desfazer-baixa', faturaId: fatura.id, motivo, recebidoVistoCentavos } as const
    return (await acaoDaFatura(pedido)).texto
  }
  return (
    <JanelaDeAcaoDaFatura
      title="Desfazer a baixa"
      aoFechar={aoFechar}
      principal={{ rotulo: 'Desfazer a baixa', oQueSeFazia: 'desfazer a baixa', fazer }}
    >
      <p>
        Todos os recebimentos da fatura {fatura.numero} ({formatarCentavos(recebidoVistoCentavos)}) saem de uma vez, e
        ela volta a ser cobrada.
      </p>
      <CampoForm label="Motivo do estorno" required error={erros.motivo}>
        <CaixaDeTexto autoFocus maxLength={2000} value={motivo} aoMudar={setMotivo} />
      </CampoForm>
    </JanelaDeAcaoDaFatura>
  )
}

export function JanelaDaContestacao({ fatura, aoFechar }: PropsDaJanelaDaFatura) {
  // `||` also replaces an empty name, so the contestation does not go out with a blank author.
  // `JanelaDaPausa` uses `??` and lets an empty name through.
  const por = useAuth().ator?.nome || 'financeiro'
  const [motivo, setMotivo] = useState('')
  const [valor, setValor] = useState(0)
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    motivo: !motivoBasta(motivo) && 'Escreva o que o cliente contestou.',
  }))
  async function fazer() {
    if (cobrarErros()) return
    // Zero is how the money field says "not told", so it is stored as null: 0 becomes null, 150_00
    // stays 150_00. The reason loses its outer spaces here, after the check has run on the text as
    // typed.
    const contestacao = { em: hoje(), por, motivo: motivo.trim(), valorCentavos: valor || null }
    await updateItem('faturas', fatura.id, { contestacao })
    return 'Fatura marcada como contestada — sai da cobrança automática até ser resolvida.'
  }
  return (
    <JanelaDeAcaoDaFatura
      title="O cliente contestou"
      aoFechar={aoFechar}
      principal={{ rotulo: 'Marcar como contestada', oQueSeFazia: 'a contestação', fazer }}
    >
      <CampoForm label="O que o cliente contestou" required error={erros.motivo}>
        <CaixaDeTexto autoFocus maxLength={2000} value={motivo} aoMudar={setMotivo} />
      </CampoForm>
      <CampoForm label="Valor contestado" hint="Se ele disse quanto.">
        <CampoDinheiro valueCents={valor} aoMudar={setValor} />
      </CampoForm>
    </JanelaDeAcaoDaFatura>
  )
}

export function JanelaDaNotaExterna({ fatura, aoFechar }: PropsDaJanelaDaFatura) {
  // The invoice fills these fields on the first render alone; a later change to `fatura` while the
  // dialog stays open does not overwrite what was typed.
  const [nota, setNota] = useState({
    numero: fatura.numeroNotaFiscal ?? '',
    serie: fatura.serieNotaFiscal ?? '',
    dia: fatura.dataNotaFiscal ?? '',
  })
  // Read again on each render from the current fields, giving either a `recusa` or a `patch`. The
  // error under the date and the saved patch come from this one reading, so they cannot disagree.
  const lida = notaFiscalExterna(nota)
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({ dia: 'recusa' in lida && lida.recusa }))
  async function fazer() {
    // The second test also narrows `lida` to the variant with a `patch`, which the lines below
    // need.
    if (cobrarErros() || 'recusa' in lida) return
    // The failure is thrown again with what was being saved in front, and with just the first line
    // of the reason, so it reads as one sentence.
    await updateItem('faturas', fatura.id, lida.patch).catch(erro => {
      throw new Error(`A nota não foi gravada: ${motivoDoErro(erro).split('\n')[0]}`)
    })
    // The text follows the patch and not the typed field: a patch whose number is empty means the
    // note left the invoice.
    return lida.patch.numeroNotaFiscal ? `NF nº ${lida.patch.numeroNotaFiscal} gravada.` : 'Nota da fatura apagada.'
  }
  return (
    <JanelaDeAcaoDaFatura
      title="Nota emitida fora do sistema"
      subtitulo="Sem o número, a nota sai da fatura."
      aoFechar={aoFechar}
      principal={{ rotulo: 'Gravar', oQueSeFazia: 'a nota', fazer }}
    >
      <GradeDoFormulario minimo="8rem">
        <CampoForm label="Número">
          <CampoTexto autoFocus maxLength={40} value={nota.numero} aoMudar={numero => setNota({ ...nota, numero })} />
        </CampoForm>
        <CampoForm label="Série">
          <CampoTexto maxLength={5} value={nota.serie} aoMudar={serie => setNota({ ...nota, serie })} />
        </CampoForm>
        <CampoForm label="Data de emissão" error={erros.dia}>
          <CampoData value={nota.dia} aoMudar={dia => setNota({ ...nota, dia })} />
        </CampoForm>
      </GradeDoFormulario>
    </JanelaDeAcaoDaFatura>
  )
}

export function JanelaDoAnexo({ fatura, aoFechar }: PropsDaJanelaDaFatura) {
  const [arquivo, setArquivo] = useState<File | null>(null)
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({ arquivo: !arquivo && 'Escolha o arquivo.' }))
  async function fazer() {
    if (cobrarErros() || !arquivo) return
    // The upload comes first because the record needs the address it returns. If it rejects,
    // `updateItem` is not reached and the invoice keeps its former attachment.
    const url = await enviarAnexoDaFatura(fatura.id, arquivo)
    await updateItem('faturas', fatura.id, { anexoUrl: url })
    return 'Anexo gravado — o cliente já o vê como 2ª via.'
  }
  return (
    <JanelaDeAcaoDaFatura
      title="Nota e boleto da fatura"
      aoFechar={aoFechar}
      principal={{ rotulo: 'Anexar', oQueSeFazia: 'o anexo', fazer }}
    >
      <GrupoForm label="Arquivo" required error={erros.arquivo}>
        <CampoDeAnexo urlAtual={fatura.anexoUrl} arquivoNovo={arquivo} aoEscolher={setArquivo} />
      </GrupoForm>
    </JanelaDeAcaoDaFatura>
  )
}

export function JanelaDaPausa({ fatura, aoFechar }: PropsDaJanelaDaFatura) {
  const por = useAuth().ator?.nome ?? ''
  const combinados = useCollection('faturas_cobranca', onde('faturaId', '==', fatura.id))
  const leitura = estadoDasLeituras(combinados)
  // The first record found for the invoice is the one used; while there is none, an empty object
  // lets the form open with its defaults.
  const [guardado = {}] = combinados.data
  // Holds just the fields touched in this dialog. A reading that arrives late still fills the
  // others: if the promise date was typed first and a stored `pausada: true` comes afterwards,
  // `combinado` has both.
  const [mudado, setMudado] = useState<Combinado>({})
  const mudar = (mudanca: Combinado) => setMudado({ ...mudado, ...mudanca })
  // The order matters: what was changed here wins over what was stored.
  const combinado: Combinado = { ...guardado, ...mudado }
  const { pausada = false, pausaAte, promessaPara, observacao = '' } = combinado
  async function fazer() {
    // Gravar sem saber da pausa que já existe a desfaria.
    if (leitura.erro || leitura.carregando) throw new Error(leitura.erro ?? 'Ainda estou lendo o que foi combinado.')
    // Both the stored record and the merged one are passed, so the call has the state before and
    // after the change.
    await gravarAcompanhamento(fatura, guardado, combinado, por)
    return 'Combinado gravado.'
  }
  return (
    <JanelaDeAcaoDaFatura
      title="Pausa e promessa de pagamento"
      aoFechar={aoFechar}
      principal={{ rotulo: 'Gravar', oQueSeFazia: 'o combinado', fazer }}
    >
      <LinhaDeMarcar checked={pausada} aoMudar={marcada => mudar({ pausada: marcada })}>
        Pausar a cobrança automática desta fatura
      </LinhaDeMarcar>
      {pausada && (
        <CampoForm label="Pausar até" hint="Em branco, até alguém retomar.">
          <CampoData value={pausaAte} aoMudar={dia => mudar({ pausaAte: dia })} />
        </CampoForm>
      )}
      <CampoForm label="Prometeu pagar em" hint="Até esse dia, a régua não cobra.">
        <CampoData value={promessaPara} aoMudar={dia => mudar({ promessaPara: dia })} />
      </CampoForm>
      <CampoForm label="O que foi combinado">
        <CaixaDeTexto maxLength={500} value={observacao} aoMudar={observacao => mudar({ observacao })} />
      </CampoForm>
    </JanelaDeAcaoDaFatura>
  )
}
