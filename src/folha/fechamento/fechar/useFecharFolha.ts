/*
 * Leads the closing of a month in two stages. comecar checks the locks, asks the questions one at
 * a time and keeps the answers, which is what opens the window; confirmar joins them to the
 * window's choices, checks again and sends the request. The answers are the only state kept here,
 * so going back at any question leaves the window closed.
 */
import { useState } from 'react'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { pedirConfirmacao, pedirTexto } from '@/data/ui/janelas/perguntas'
import { useAuth } from '@/sessao/contexto'
import { atorPode, temPapel } from '@/sessao/permissoes/ator'
import { ninguemBateuOPonto } from '../../previa/faltasPorFaltaDeBatida'
import type { Previa } from '../../previa/tipos'
import { planoDoFechamento } from '../planoDoFechamento'
import { JA_FECHADA, jaEstaFechada, travaDaEmpresa, travaDoAfastamento } from '../travasDoFechamento'
import { fecharFolha, usePedidoDoFechamento } from '../usePedidoDoFechamento'
import { perguntandoAsRessalvas } from './perguntandoAsRessalvas'
import { perguntaDasFaltas, perguntaDasRessalvas, perguntaDoAntecipado } from './perguntas'

/**
 * Has no final stop, because each caller adds its own ending: a full stop or an explanation in
 * brackets.
 */
const CHEGANDO =
  'As batidas, as ausências e os cadastros do mês ainda estão chegando — espere a Prévia terminar de carregar e feche de novo'

type Pedido = Parameters<typeof fecharFolha>[0]
type Respostas = Pick<Pedido, 'motivoAntecipado' | 'ressalvas'>
export type EscolhasDaJanela = Pick<Pedido, 'pagamentoEm' | 'escolhidos' | 'assinatura'>

export function useFecharFolha(previa: Previa) {
  const { competencia, contexto, periodo, checkup, carregando, erro } = previa
  const { ator } = useAuth()
  const { pedir, ocupado, recusar } = usePedidoDoFechamento()
  // Null means the window is closed; naJanela is derived from it.
  const [respostas, setRespostas] = useState<Respostas | null>(null)
  const podeRefazer = !!ator && atorPode(ator, 'folhaRefazerAfastamento')
  const naoDa = !checkup.pode && `Não dá para fechar: ${checkup.motivo}`

  // The order matters: a month already closed says so even if the reading failed or is still under
  // way.
  function travaDaLeitura(fim: string): string | null {
    if (jaEstaFechada(contexto)) return JA_FECHADA
    return erro ?? (carregando ? CHEGANDO + fim : null)
  }

  async function comecar() {
    const antecipado = periodo.tipo === 'antecipado'
    // A future period stops everyone; one still running stops whoever is not Admin.
    const foraDeHora = periodo.tipo === 'futuro' || (antecipado && !(ator && temPapel(ator, 'Admin')))
    const trava =
      travaDaLeitura(' (fechar agora congelaria números pela metade).') ||
      (foraDeHora && periodo.texto) ||
      travaDaEmpresa(contexto)
    if (trava) return recusar(trava)
    const { apuradoAte } = planoDoFechamento(contexto)
    // The empty string means that no reason was needed, and null that the person went back. Only
    // null stops the closing, so the test below cannot be a plain falsy check.
    const motivoAntecipado = antecipado ? await pedirTexto(perguntaDoAntecipado(competencia, periodo, apuradoAte)) : ''
    if (motivoAntecipado === null) return
    if (naoDa) return recusar(`${naoDa} Corrija antes — o valor congelado vira o que foi pago.`)
    const { ressalvas } = checkup
    // An absent question is null or false and is skipped. The next one opens only after the
    // previous one is accepted.
    for (const pergunta of [
      perguntaDasFaltas(previa.faltasEmAberto, ninguemBateuOPonto(previa.pessoas)),
      ressalvas.length > 0 && perguntaDasRessalvas(ressalvas),
    ])
      if (pergunta && !(await pedirConfirmacao(pergunta))) return
    setRespostas({ motivoAntecipado, ressalvas: ressalvas.map(({ chave }) => chave) })
  }

  function confirmar(escolhas: EscolhasDaJanela) {
    if (!respostas) return
    // Closes the window before the request goes out. The respostas of this call remain available
    // to fechar below, but a refusal means starting again from comecar.
    setRespostas(null)
    // The data may have changed while the window was open, so the locks are tested again, now with
    // the people actually chosen.
    const plano = planoDoFechamento(contexto, escolhas.escolhidos)
    const trava = travaDaLeitura('.') || naoDa || travaDoAfastamento(plano, previa.pessoas, podeRefazer)
    if (trava) return recusar(trava)
    const fechar = async () => {
      const pedido = { competencia, empresaId: contexto.empresaId || null, ...respostas, ...escolhas }
      // The first attempt sends the keys accepted in comecar. If the server reports others, the
      // retry replaces them with its full list: with 'cpf' accepted and 'cpf' and 'x' returned,
      // only 'x' is asked about, but both are sent.
      const feito = await perguntandoAsRessalvas(
        aceitas => fecharFolha({ ...pedido, ...(aceitas && { ressalvas: aceitas }) }),
        respostas.ressalvas,
      )
      if (!feito) return null
      return respostas.motivoAntecipado
        ? `Competência ${mesBr(competencia)} fechada antes do fim do período: apurada até ${diaBr(feito.apuradoAte)}. O que acontecer depois entra na folha seguinte.`
        : `Competência ${mesBr(competencia)} fechada. A partir de agora ela para de se recalcular.`
    }
    return pedir('fechar a competência', fechar, 'Não consegui fechar a competência (confira as permissões).')
  }

  return { comecar, confirmar, desistir: () => setRespostas(null), naJanela: !!respostas, ocupado, podeRefazer }
}
