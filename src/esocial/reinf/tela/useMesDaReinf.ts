/*
 * Gathers what the month screen needs: the environment, the stored events, the preview calculated
 * on the server and the function that sends actions. Settings and events come from the database
 * hooks, while the preview is a server call repeated on window focus, on `reler` and after an
 * answered action. All of it is returned as one object, whose `ocupado` tells the screen which
 * action is running.
 */
import { onde } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { useEffect, useState } from 'react'
import { ambienteDoEsocial } from '@/cadastro/esocial/ambiente'
import type { Mes } from '@/data/calendario/dias'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { useToast } from '@/data/ui/avisos/toasts'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { chamarReinf, fraseDaResposta, mensagemDoErroDaReinf } from '../chamarReinf'
import type { PedidoAReinf } from '../servidor/reinfAcao.funcao'
import { COLECOES_DA_REINF, type ConfigDaReinf, type EventoReinf, type PreviaComOCnpj, SEM_MES } from '../tipos'

/**
 * The conditional distributes over the union, removing `empresaId` from each request separately. A
 * direct `Omit` would keep only the fields common to all of them and lose `idEvento` or
 * `ambiente`.
 */
type SemEmpresa<P> = P extends unknown ? Omit<P, 'empresaId'> : never
export type ExecutarAcaoDaReinf = (chave: string, pedido: SemEmpresa<PedidoAReinf>) => Promise<void>

function usePrevia(empresaId: string, perApur: Mes) {
  // Each answer replaces the whole object, so an error discards the earlier preview and a good
  // answer clears the error.
  const [lida, setLida] = useState<{ previa?: PreviaComOCnpj; erro?: string }>({})
  const [vez, setVez] = useState(0)
  const reler = () => setVez(feitas => feitas + 1)

  // biome-ignore lint/correctness/useExhaustiveDependencies: `vez` existe para repetir a pergunta.
  useEffect(() => {
    // Belongs to a single run of the effect. After the cleanup, a late answer for the previous
    // company or month is ignored instead of overwriting the new one.
    let vale = true
    const perguntar = () =>
      noServidor<typeof import('../servidor/previaDaReinf.funcao')>('previaDaReinf')({ empresaId, perApur }).then(
        previa => vale && setLida({ previa }),
        falha => vale && setLida({ erro: mensagemDoErroDaReinf(falha) }),
      )
    perguntar()
    // As pendências se resolvem em outra aba.
    addEventListener('focus', perguntar)
    return () => {
      vale = false
      removeEventListener('focus', perguntar)
    }
  }, [empresaId, perApur, vez])

  return { ...lida, reler }
}

/** Tudo o que devolve é do ambiente em que a empresa está: um fechamento de teste não fecha o mês de verdade. */
export function useMesDaReinf(empresaId: string, perApur: Mes) {
  const avisar = useToast()
  const [ocupado, setOcupado] = useState('')
  const { previa, erro, reler } = usePrevia(empresaId, perApur)
  const config = useDoc<ConfigDaReinf>(COLECOES_DA_REINF.config, empresaId)
  const eventos = useCollection<EventoReinf>(
    COLECOES_DA_REINF.eventos,
    onde('empresaId', '==', empresaId),
    onde('perApur', 'in', [perApur, SEM_MES]),
  )

  const executarAcaoDaReinf: ExecutarAcaoDaReinf = async (chave, pedido) => {
    // The key marks the action in progress, and an empty string means idle.
    setOcupado(chave)
    try {
      const resposta = await chamarReinf({ ...pedido, empresaId })
      // An accepted answer that still brings `aExcluir` is shown in the error style, so that it is
      // not taken as finished.
      avisar(fraseDaResposta(pedido.acao, resposta), resposta.ok && !resposta.aExcluir ? 'success' : 'error')
      reler()
    } catch (falha) {
      avisar(mensagemDoErroDaReinf(falha), 'error')
    } finally {
      // Runs after failures too; otherwise the buttons would stay locked.
      setOcupado('')
    }
  }

  const ambiente = ambienteDoEsocial(config.data)
  const falha = config.erro ?? eventos.erro
  // The preview is held back until settings and events have loaded, or it would be compared with
  // an incomplete event list.
  return {
    ambiente,
    previa: config.carregando || eventos.carregando || falha ? undefined : previa,
    eventos: eventos.data.filter(evento => evento.ambiente === ambiente),
    erro: erro ?? (falha && mensagemDeErro(falha, 'ler a EFD-Reinf')),
    reler,
    ocupado,
    executarAcaoDaReinf,
  }
}
