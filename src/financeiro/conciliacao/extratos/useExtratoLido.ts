/*
 * Holds a statement read from a file or from the bank connection until it becomes a saved
 * reconciliation. Reading ends in mostrar, which puts it on the page; saving goes through guardar,
 * which first stores the file in the history and then imports it as a session. guardarAndamento
 * saves and opens that session, while guardarAntesDeResolver saves in the background. Both share
 * one pending history write, so the same reading is not stored twice.
 */
import { onde } from '@nuvem/cliente/banco'
import { useRef, useState } from 'react'
import { somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { useToast } from '@/data/ui/avisos/toasts'
import { mensagemDeErro, motivoDoErro } from '@/sessao/erros/frases'
import type { Ator } from '@/sessao/permissoes/ator'
import { DIAS_RELIDOS } from '../../conectar/conexao'
import type { ContaFinanceira } from '../../contas/tipos'
import { recusaDoTamanho } from '../casar/recusa'
import { servicoDeConciliacao } from '../casar/servicoDeConciliacao'
import type { Extrato } from '../casar/tipos'
import { type ArquivoLido, dadosDoArquivo, guardarNoHistorico, lerArquivoDoExtrato } from './arquivoDoExtrato'
import { contaDoArquivo, deAte } from './contaDoExtrato'
import { extratoDaConexao } from './extratoDaConexao'
import type { Conciliacao, Faixa } from './useConciliacao'
import { useRegistroDeAtividade } from './useRegistroDeAtividade'

/**
 * contaId is the account chosen on the page, which may differ from the one the file suggests.
 * Together with lidoEm it identifies one reading for one account.
 */
export type ExtratoLido = (ArquivoLido | { fonte: 'conexao'; extrato: Extrato }) & {
  contaId: string
  lidoEm: number
  /** O arquivo já está no histórico, e as linhas dele numa conciliação salva. */
  guardado?: true
}

const GUARDANDO: Faixa = { tom: 'info', texto: 'Guardando esta conciliação para continuar de onde parar…' }

const naoEstaSendoSalvo = (erro: unknown): Faixa => ({
  tom: 'erro',
  texto: `O andamento desta conciliação NÃO está sendo salvo: ${motivoDoErro(erro)}. Dá para conciliar mesmo assim (cada baixa grava no título), mas um F5 perde a lista.`,
})

/** O extrato que só está nesta página, lido de um arquivo ou da ligação com o banco, até virar uma conciliação salva. */
export function useExtratoLido({ ator, oferecidas, avisar, entrar }: Conciliacao) {
  const notificar = useToast()
  const registrar = useRegistroDeAtividade()
  const [lido, setLido] = useState<ExtratoLido | null>(null)
  // Filled when one file holds several statements, and kept until the user picks one or closes the
  // choice.
  const [doArquivo, setDoArquivo] = useState<readonly ArquivoLido[]>([])
  const [guardando, setGuardando] = useState(false)
  // Keeps the promise and not just its result, so a second save started while the first is running
  // waits for the same write. A ref is used because the value must be visible at once, without
  // waiting for a render.
  const noHistoricoUmaVez = useRef<{ chave: string; registro: ReturnType<typeof noHistorico> }>(null)

  // Leaves the open session and forgets the earlier history write, because both belong to the
  // statement being replaced. The new lidoEm tells this reading from another of the same file.
  function mostrar(novo: ArquivoLido | { fonte: 'conexao'; extrato: Extrato }, contaId: string) {
    entrar(null)
    noHistoricoUmaVez.current = null
    setLido({ ...novo, contaId, lidoEm: Date.now() })
    for (const aviso of novo.extrato.avisos) notificar(aviso, 'error')
    notificar(`${novo.extrato.transacoes.length} transações lidas.`)
  }

  async function lerArquivo(arquivo: File) {
    // A failure to read becomes null, which has its own message, apart from a readable file in
    // which no statement was found.
    const novos = await lerArquivoDoExtrato(arquivo).catch(() => null)
    if (!novos) return notificar('Não consegui ler o arquivo.', 'error')
    const [primeiro, outro] = novos
    if (!primeiro) return notificar('Não encontrei transações nesse arquivo. É um OFX do extrato?', 'error')
    // A single statement is shown directly; with two or more the user has to choose.
    if (outro) setDoArquivo(novos)
    else mostrarDoArquivo(primeiro)
  }

  function mostrarDoArquivo(novo: ArquivoLido) {
    // The choice closes even if the size check then refuses the statement.
    setDoArquivo([])
    const recusa = recusaDoTamanho(novo.extrato.transacoes.length)
    if (recusa) return notificar(recusa, 'error')
    mostrar(novo, contaDoArquivo(novo.extrato.conta, oferecidas))
  }

  // Reads the lines the bank connection already delivered for the account. For an account with a
  // conciliadoAte the search starts DIAS_RELIDOS days before it, so the last days already covered
  // are read again.
  async function lerDoBanco(conta: ContaFinanceira) {
    const { id: contaId, conciliadoAte } = conta
    const desde = conciliadoAte ? somarDias(conciliadoAte, -DIAS_RELIDOS) : ''
    try {
      const vieram = await lerUmaVez('bancos_transacoes', onde('contaId', '==', contaId), onde('data', '>=', desde))
      const extrato = extratoDaConexao(vieram, conta)
      // Without an end day there is nothing to show, and returning here leaves the page as it was.
      if (!extrato.ate)
        return notificar(['O banco ainda não entregou lançamentos desta conta.', ...extrato.avisos].join(' '), 'error')
      mostrar({ fonte: 'conexao', extrato }, contaId)
      // Comes after mostrar, so a failed stamp gives an error toast but the statement stays on the
      // page. A user who can just look has no ator and leaves no stamp.
      if (ator) await servicoDeConciliacao.carimbarConciliadoAte({ contaId, ate: extrato.ate })
    } catch (erro) {
      notificar(mensagemDeErro(erro, 'conferir o extrato do banco'), 'error')
    }
  }

  // Stores the file and logs one of three outcomes: imported, repeated or failed. A repeated file
  // is not an error: its extratoId is returned with a band telling who imported it and when, and
  // the import goes on with that record.
  async function noHistorico(
    novo: ArquivoLido,
    conta: ContaFinanceira,
    quem: Ator,
  ): Promise<{ extratoId: string; faixas: Faixa[] }> {
    const { extrato } = novo
    const dados = dadosDoArquivo(novo, conta)
    try {
      const { extratoId, igual } = await guardarNoHistorico(novo, conta, quem)
      if (igual) {
        const { importadoPor, importadoEm } = igual
        registrar('repetido', { ...dados, extratoId }, `o mesmo arquivo já tinha sido importado por ${importadoPor}`)
        const texto = `Este arquivo já está no histórico: importado em ${diaBr(importadoEm)} por ${importadoPor}.`
        return { extratoId, faixas: [{ tom: 'info', texto }] }
      }
      const periodo = extrato.de && extrato.ate ? `, de ${deAte(extrato)}` : ''
      registrar('importou', { ...dados, extratoId }, `${extrato.transacoes.length} lançamento(s)${periodo}`)
      return { extratoId, faixas: [] }
    } catch (erro) {
      registrar('falhou', dados, mensagemDeErro(erro, 'guardar o arquivo no histórico'))
      // Logged and thrown again, so that guardar can forget the failed write and its caller can
      // show the message.
      throw erro
    }
  }

  /** Nulo quando não há o que guardar: falta a conta, ou as linhas vieram da ligação com o banco. */
  async function guardar() {
    // The account is looked up among those offered, so an id outside that list counts as no
    // account and nothing is saved.
    const conta = oferecidas.find(({ id }) => id === lido?.contaId)
    if (lido?.fonte !== 'arquivo' || !conta || !ator) return null
    // Built from the reading and the account, so changing either one makes a new history write
    // necessary.
    const chave = `${lido.lidoEm} ${conta.id}`
    if (noHistoricoUmaVez.current?.chave !== chave)
      noHistoricoUmaVez.current = { chave, registro: noHistorico(lido, conta, ator) }
    try {
      // The history write is reused, but importar runs on each call. This is how guardarAndamento
      // gets its session id after a background save has already stored the file.
      const { extratoId, faixas } = await noHistoricoUmaVez.current.registro
      const feito = await servicoDeConciliacao.importar({ extratoId })
      // The user may have opened another file or changed account during the wait, so the mark is
      // set just when the page still shows the same reading and account.
      setLido(atual => (atual && `${atual.lidoEm} ${atual.contaId}` === chave ? { ...atual, guardado: true } : atual))
      return { ...feito, faixas }
    } catch (erro) {
      // Dropped on any failure, including one in importar; keeping a rejected promise would make
      // later attempts fail without trying.
      noHistoricoUmaVez.current = null
      throw erro
    }
  }

  // With nothing to save, the waiting band is cleared. Otherwise the saved session opens with the
  // history bands first and the result of the import last.
  async function guardarAndamento() {
    setGuardando(true)
    avisar(GUARDANDO)
    try {
      const feito = await guardar()
      if (!feito) avisar()
      else
        entrar(feito.sessaoId, ...feito.faixas, {
          tom: feito.tipo === 'nada-a-fazer' ? 'ok' : 'info',
          texto: feito.mensagem,
        })
    } catch (erro) {
      avisar(naoEstaSendoSalvo(erro))
    }
    setGuardando(false)
  }

  /**
   * Quem resolve uma linha conferiu a conta com o banco: o arquivo guarda-se por si, sem tirar ninguém da lista. Antes, para a
   * linha já se achar na fila, que outros podem estar a resolver.
   */
  async function guardarAntesDeResolver() {
    // A write already started or finished for this reading is enough. After a failure the ref is
    // empty again, so the next line resolved makes a new attempt.
    if (noHistoricoUmaVez.current) return
    // The error turns into a band instead of reaching the caller, so resolving the line goes ahead
    // even when saving fails.
    await guardar().catch(erro => avisar(naoEstaSendoSalvo(erro)))
  }

  // The lines stay as read, but the history record belongs to the former account. Both the pending
  // write and the guardado mark are therefore dropped, and the next save stores the file under the
  // new account.
  function escolherConta(contaId: string) {
    avisar()
    noHistoricoUmaVez.current = null
    setLido(lido && { ...lido, contaId, guardado: undefined })
  }

  function sair() {
    setLido(null)
    entrar(null)
  }

  const escolhaNoArquivo = { extratos: doArquivo, aoEscolher: mostrarDoArquivo, aoFechar: () => setDoArquivo([]) }
  return {
    lido,
    guardando,
    escolhaNoArquivo,
    lerArquivo,
    lerDoBanco,
    escolherConta,
    guardarAndamento,
    guardarAntesDeResolver,
    sair,
  }
}
