/*
 * Draws the button that counts what was found in a round on one day and, when pressed, opens the
 * report of it. The count comes from the entries already held in the executions, while the full
 * records are read from `rondas_alteracoes` after the click. On a press, `abrir` opens the window
 * first, `escrever` then reads, builds the HTML and hands it to that window, and `gravar` wraps
 * the whole run.
 */
import { onde } from '@nuvem/cliente/banco'
import { recusarSe } from '@nuvem/comum/erros'
import { FileText } from 'lucide-react'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { agoraEmMs, limitesDoPeriodo } from '@/data/calendario/fuso'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao } from '@/data/ui/pagina/Botao'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { relatorioDeAlteracoes } from '../../fazer/rondaAlteracaoRelatorio'
import { ehPontoBase, lugarDaVolta } from '../../programar/rondaProgramacao'
import type { Ronda } from '../../tipos'
import type { RondaSemTrilha } from '../rondaSemTrilha'
import { alteracoesDaNoite, quantasAlteracoes } from './alteracoesDaNoite'

interface Props {
  ronda: Ronda
  data: Dia
  execucoes: readonly RondaSemTrilha[]
}

/** O papel do que se achou nas voltas de um dia. As fotos pesam: só se leem quando ele se pede. */
export function BotaoDasAlteracoes({ ronda, data, execucoes }: Props) {
  const identidade = useIdentidadeVisual()
  // A ronda pode ter passado a outro cliente depois desta noite, e é o de então que assina.
  const lugar = lugarDaVolta(ronda, data)
  const posto = useDoc('postos', lugar.postoId)
  const cliente = useDoc('clientes', lugar.clienteId)
  const { gravar, gravando } = useGravacao()
  // Zero leaves the label without a number, so "Alterações" alone means nothing was counted for
  // this day.
  const quantas = quantasAlteracoes(ronda, data, execucoes, agoraEmMs())
  const rotulo = quantas ? `Alterações (${quantas})` : 'Alterações'

  const escrever = useDepoisDeLer(estadoDasLeituras(posto, cliente), async (janela: Window | null) => {
    // A janela que abre neste dia acaba no seguinte.
    const { de, ate } = limitesDoPeriodo({ de: data, ate: somarDias(data, 1) })
    // What is found at a base point may carry the `data` of a round begun days earlier, so it is
    // fetched by the instant `em`. That range is wider than one night, and `alteracoesDaNoite`
    // narrows it below. Other rounds match on `data` directly.
    const quando = ehPontoBase(ronda) ? [onde('em', '>=', de), onde('em', '<=', ate)] : [onde('data', '==', data)]
    const alteracoes = await lerUmaVez('rondas_alteracoes', onde('rondaId', '==', ronda.id), ...quando)
    const html = relatorioDeAlteracoes({
      ...alteracoesDaNoite(ronda, data, { execucoes, alteracoes }, agoraEmMs()),
      rondaNome: ronda.nome,
      postoNome: posto.data?.nome ?? '',
      clienteNome: cliente.data?.nome ?? '',
      data,
      marca: marcaDaIdentidade(identidade),
    })
    recusarSe(abrirPapel(html, 'o relatório de alterações', janela))
    return null
  })

  function abrir() {
    // Aberta no clique: depois da leitura, o navegador a bloquearia.
    const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
    return gravar(async () => {
      // If the read or the report fails, the window opened on the click would stay there blank, so
      // it is closed first. The error is thrown again for `gravar` to receive. With the paper on
      // the page's own screen `janela` is null and there is nothing to close.
      try {
        return await escrever(janela)
      } catch (erro) {
        janela?.close()
        throw erro
      }
    }, 'abrir o relatório de alterações')
  }

  return (
    <Botao
      variante="escritorio"
      icone={<FileText aria-hidden size={14} />}
      aria-label={`${rotulo} de ${ronda.nome}`}
      disabled={gravando}
      onClick={() => void abrir()}
    >
      {rotulo}
    </Botao>
  )
}
