/*
 * Holds the screen state for checking declarations, one at a time or in a batch. In both hooks a
 * file is read and compared first, the result stays in state to be seen, and saving is a separate
 * call that works from that state. The single check stops if the PDF cannot be stored, while the
 * batch goes on and reports who was left without it. Batch results and files share positions, so
 * they are set and cleared together.
 */
import { useCallback, useState } from 'react'
import { copiarJa } from '@/data/aparelho/copiar'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { ehCelularOuTablet } from '@/data/pdf/entrega'
import { formatarCpf } from '@/data/texto/documento'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import {
  casarLoteDeDeclaracoes,
  type DeclaracaoDoArquivo,
  type LinhaDaFila,
  type ResultadoDoLote,
} from './casarLoteDeDeclaracoes'
import {
  conferirDeclaracao,
  correcoesDoCadastro,
  type DeclaracaoDaPf,
  type DivergenciaDaPf,
  temImpedimento,
} from './declaracaoDaPf'
import {
  avisoDeFaltaDoPapel,
  avisoDoLote,
  gravarConferencias,
  type QuemConfere,
  registrarConferencia,
} from './gravarConferencias'
import { ehPdf, guardarDeclaracao, lerArquivoDaDeclaracao } from './lerArquivo'

/** Onde a própria pessoa tira a declaração dela. */
const PORTAL_DA_PF = 'https://www.gov.br/pf/pt-br/assuntos/seguranca-privada'

/**
 * Returns a function and not a value, so the day is read when the check is saved. A screen left
 * open past midnight would otherwise record the day before.
 */
function useQuemConfere(): () => QuemConfere {
  const { profile, user } = useAuth()
  return () => ({ hoje: diaDeHoje(), nome: profile?.nome || user?.email || 'não identificado' })
}

/** Uma declaração por vez: a linha em que se anexou e o que o papel diz. */
export interface ConferenciaAberta {
  linha: LinhaDaFila
  /** Nulo enquanto o arquivo é lido. */
  declaracao: DeclaracaoDaPf | null
  arquivo: File
  divergencias: DivergenciaDaPf[]
}

export function useConferenciaDaPf() {
  const notify = useToast()
  const quemConfere = useQuemConfere()
  const [aberta, setAberta] = useState<ConferenciaAberta | null>(null)
  const { gravar, gravando } = useGravacao()

  const consultarNoPortalDaPf = useCallback(
    ({ cpf = '' }: LinhaDaFila) => {
      if (ehCelularOuTablet(navigator))
        return notify(
          'Esta conferência se faz no computador: o portal da Polícia Federal pede a conta gov.br da pessoa e o download da declaração.',
          'error',
        )
      // Copying and opening the window happen within the same click, with no await between them,
      // because browsers tie popups and the clipboard to a user action.
      if (copiarJa(cpf.replace(/\D/g, ''))) notify('CPF copiado — faça a consulta e baixe a Declaração de Situação.')
      else notify(`Copie o CPF ${formatarCpf(cpf)} e faça a consulta no portal.`, 'error')
      window.open(PORTAL_DA_PF, '_blank', 'noopener')
    },
    [notify],
  )

  async function anexarDeclaracao(linha: LinhaDaFila, arquivo: File) {
    if (!ehPdf(arquivo)) return notify('Anexe o arquivo PDF da declaração, como ele sai do portal.', 'error')
    // Set before the wait, because the File object identifies this attempt: the update after the
    // reading compares it by reference.
    setAberta({ linha, arquivo, declaracao: null, divergencias: [] })
    const declaracao = await lerArquivoDaDeclaracao(arquivo, {
      grande: 'Arquivo acima de 10 MB — baixe a declaração de novo pelo portal.',
      imagem:
        'Este PDF parece ser uma imagem digitalizada — baixe o arquivo original do portal, não uma foto/escaneamento.',
      falhou: 'Não consegui ler este arquivo.',
    })
    // An unreadable declaration gets an empty list, which alone would look like full agreement;
    // that is why gravarConferencia tests declaracao.ok as well.
    const divergencias = declaracao.ok ? conferirDeclaracao(declaracao, linha, diaDeHoje()) : []
    // Quem fechou, ou já anexou noutra linha, não quer ver esta.
    setAberta(atual => (atual?.arquivo === arquivo ? { linha, arquivo, declaracao, divergencias } : atual))
  }

  async function gravarConferencia(guardarPdf: boolean) {
    if (!aberta?.declaracao?.ok || temImpedimento(aberta.divergencias)) return
    const { linha, arquivo, divergencias } = aberta
    // Rejects again with a phrase about the file and keeps the original error in cause, so the
    // message names the step that failed.
    const semGuardar = (cause: unknown) =>
      Promise.reject(new Error(mensagemDeErro(cause, 'guardar o arquivo'), { cause }))
    const gravou = await gravar(async () => {
      // Stored before the record is written, since the record carries its address. If storing
      // fails, registrarConferencia does not run. With guardarPdf false the url is empty and the
      // update leaves the address field out.
      const url = guardarPdf ? await guardarDeclaracao(linha.id, arquivo).catch(semGuardar) : ''
      const aindaCoberto = await registrarConferencia(linha, divergencias, quemConfere(), url)
      if (aindaCoberto) notify(aindaCoberto, 'error')
      return Object.keys(correcoesDoCadastro(divergencias)).length > 0
        ? `Cadastro de ${linha.nome} corrigido com o que a Polícia Federal informa.`
        : `Conferência de ${linha.nome} registrada.`
    }, 'gravar a conferência')
    // When the saving does not succeed, the reading stays open for another try.
    if (gravou) setAberta(null)
  }

  return {
    aberta,
    gravando,
    fechar: () => setAberta(null),
    consultarNoPortalDaPf,
    anexarDeclaracao,
    gravarConferencia,
  }
}

/** Quantos de quantos, enquanto o lote é lido ou gravado. */
export interface AndamentoDoLote {
  feitos: number
  total: number
  oQue: 'lendo' | 'gravando'
}

interface LoteLido {
  resultados: ResultadoDoLote[]
  /** Um para cada resultado, na mesma ordem: ficam à mão até a gravação. */
  arquivos: File[]
}

const LOTE_VAZIO: LoteLido = { resultados: [], arquivos: [] }

export function useLoteDeDeclaracoes(fila: readonly LinhaDaFila[]) {
  const notify = useToast()
  const quemConfere = useQuemConfere()
  const [{ resultados, arquivos }, setLote] = useState(LOTE_VAZIO)
  const [andamento, setAndamento] = useState<AndamentoDoLote | null>(null)
  const [semPapel, setSemPapel] = useState('')

  async function lerLoteDeDeclaracoes(escolhidos: readonly File[]) {
    // Other files are dropped here; from now on pdfs is the list that sets the order.
    const pdfs = escolhidos.filter(ehPdf)
    if (!pdfs.length) return notify('Selecione os PDFs das declarações, como eles saem do portal.', 'error')
    const lidas: DeclaracaoDoArquivo[] = []
    // One file at a time, so lidas[i] belongs to pdfs[i], and gravarConferencias later finds each
    // file by index. An unreadable file still gets an entry, so the positions do not shift.
    for (const pdf of pdfs) {
      // Counts the files already finished: with three, it shows 0 during the first and 2 during
      // the last.
      setAndamento({ oQue: 'lendo', feitos: lidas.length, total: pdfs.length })
      const declaracao = await lerArquivoDaDeclaracao(pdf, {
        grande: 'arquivo acima de 10 MB',
        imagem: 'PDF é imagem digitalizada — baixe o original do portal',
        falhou: 'não consegui ler',
      })
      lidas.push({ arquivo: pdf.name, declaracao })
    }
    setLote({ resultados: casarLoteDeDeclaracoes(lidas, fila, diaDeHoje()), arquivos: pdfs })
    setAndamento(null)
  }

  async function gravarLote() {
    // Counts the same results that gravarConferencias goes through, so feitos can reach total.
    // With 5 results and 3 ready, progress runs from 0 to 3 of 3.
    const total = resultados.filter(({ estado }) => estado === 'pronto').length
    // A batch still being read or saved also stops here.
    if (!total || andamento) return
    const andar = (feitos: number) => setAndamento({ oQue: 'gravando', feitos, total })
    andar(0)
    const gravado = await gravarConferencias(resultados, arquivos, quemConfere(), andar)
    // Cleared even when some failed, which is why the notice asks for those to be attached again.
    setLote(LOTE_VAZIO)
    setAndamento(null)
    const { texto, tipo } = avisoDoLote(gravado)
    notify(texto, tipo)
    for (const aindaCoberto of gravado.aindaCobertos) notify(aindaCoberto, 'error')
    // Replaced on each save, so a batch with all its papers stored also clears the earlier text.
    setSemPapel(avisoDeFaltaDoPapel(gravado))
  }

  return {
    resultados,
    andamento,
    /** Fica na tela até alguém o fechar: traz nomes de gente a quem voltar. */
    semPapel,
    esquecerSemPapel: () => setSemPapel(''),
    lerLoteDeDeclaracoes,
    gravarLote,
    descartar: () => setLote(LOTE_VAZIO),
  }
}
