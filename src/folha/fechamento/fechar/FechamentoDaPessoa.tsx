/*
 * Lets one person be corrected inside a closed payroll while the others stay closed.
 * FechamentoDaPessoa finds the payroll in force and the line that was paid, then shows either the
 * offer to reopen or the offer to close again. Reopening sends a reason; closing again sends the
 * paid line and, when there is a new calculation at hand, the signature of the new line.
 * ReabertaQueMudouDeEmpresa covers the person whose record can no longer be read here, and closes
 * from the paid line alone.
 */
import { competenciaPorExtenso, dataHoraBr } from '@/data/calendario/textos'
import { useDoc } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { limitesDe } from '@/sessao/permissoes/limites'
import { calcularPessoaDaPrevia } from '../../calculo/pessoaDaPrevia'
import { fechaAFolha } from '../../direitos'
import {
  type FolhaFechada,
  folhaFechadaVigente,
  type LinhaDaFolhaFechada,
  linhaDaPessoa,
  pessoaReabertaNaFolha,
} from '../../folhaFechada'
import type { LinhaDaPrevia } from '../../previa/lista/linhasDaPrevia'
import type { Previa } from '../../previa/tipos'
import { ultimaReaberturaDaPessoa } from '../historico'
import { recebidoPelaLinha } from '../partesDoPagamento'
import { assinaturaDaLinha, linhaDaPessoaReaberta, linhaSemOMes } from '../planoDoFechamento'
import { mudarFechamento, usePedidoDoFechamento } from '../usePedidoDoFechamento'
import { fecharDeNovo } from './perguntandoAsRessalvas'
import { perguntaDeReabrirPessoa } from './perguntas'

type DaPessoa = { previa: Previa; linha: Pick<LinhaDaPrevia, 'func' | 'agora'> }
/**
 * Both added fields are required: FechamentoDaPessoa returns before drawing a block when either is
 * missing.
 */
type NaFolha = DaPessoa & { folha: FolhaFechada; paga: LinhaDaFolhaFechada }

function Fechada({ folha: { id, competencia }, linha: { func } }: NaFolha) {
  const { pedir, ocupado } = usePedidoDoFechamento()
  const mes = competenciaPorExtenso(competencia)
  async function reabrir() {
    const motivo = await pedirTexto(perguntaDeReabrirPessoa(func.nome, competencia))
    // Null stops here, before any request is made.
    if (motivo === null) return
    await pedir('reabrir esta pessoa', async () => {
      await mudarFechamento({ id, acao: 'reabrirPessoa', funcionarioId: func.id, motivo })
      return `${func.nome} reaberta na folha de ${mes}. Corrija (lançamentos, dias) e toque em "Fechar de novo só esta pessoa" — o resto da empresa segue fechado.`
    })
  }
  const botao = (
    <Botao variante="secundario" disabled={ocupado} onClick={reabrir}>
      Reabrir só esta pessoa
    </Botao>
  )
  return (
    <Aviso gravidade="info" acoes={botao}>
      A folha de {mes} desta empresa está fechada. Para corrigir só esta pessoa sem reabrir a empresa inteira:
    </Aviso>
  )
}

function Reaberta({ previa: { contexto, carregando, erro }, folha, paga, linha: { func, agora: naConta } }: NaFolha) {
  const { pedir, ocupado, recusar } = usePedidoDoFechamento()
  const reabertura = ultimaReaberturaDaPessoa(folha, func.id)
  // With a current calculation the person is recalculated and combined with the paid line; without
  // one, linhaSemOMes builds the line from what was paid. The assertion holds because
  // FechamentoDaPessoa draws nothing when that second way gives no line.
  const nova = naConta
    ? linhaDaPessoaReaberta(contexto, calcularPessoaDaPrevia(contexto, func), paga)
    : linhaSemOMes(contexto, paga)!
  // The paid side goes through recebidoPelaLinha, while the new side is the plain net of the new
  // line.
  const [pago, agora] = [recebidoPelaLinha(paga.r.liquido, paga.r), nova.r.liquido].map(formatarCentavos)
  function fechar() {
    // While data is still arriving, nova may rest on part of the month, and its signature would
    // stand for an incomplete calculation.
    if (erro || carregando)
      return recusar(
        erro ?? 'As batidas, as ausências e os cadastros do mês ainda estão chegando — tente de novo em instantes.',
      )
    // The signature comes from the same nova whose net is on screen, so the request refers to the
    // amount the person saw.
    return pedir('fechar de novo esta pessoa', () => fecharDeNovo(folha.id, paga, assinaturaDaLinha(nova)))
  }
  const botao = (
    <Botao disabled={ocupado} onClick={fechar}>
      {ocupado ? 'Fechando…' : 'Fechar de novo só esta pessoa'}
    </Botao>
  )
  return (
    <Aviso acoes={botao}>
      <b>Reaberta só ela nesta folha</b>
      {reabertura && ` — por ${reabertura.por} em ${dataHoraBr(reabertura.em)}: “${reabertura.motivo}”`}. O resto da
      empresa continua fechado. Pago: {pago} · pela conta de agora: {agora}.
    </Aviso>
  )
}

export function FechamentoDaPessoa({ previa, linha }: DaPessoa) {
  const { ator } = useAuth()
  const { fechadasDoMes, competencia, empresaDe, empresaId } = previa.contexto
  // An empty company on the record falls back to the one selected in the context.
  const folha = folhaFechadaVigente(fechadasDoMes, competencia, empresaDe(linha.func) || empresaId)
  const paga = linhaDaPessoa(folha, linha.func.id)
  if (!folha || !paga || !ator || !fechaAFolha(ator)) return null
  // Without a calculation and without a line built from the paid one there is nothing to close
  // again, so no action is offered.
  if (!linha.agora && !linhaSemOMes(previa.contexto, paga)) return null
  // The two blocks are different components, so switching between them starts with fresh state.
  const Bloco = pessoaReabertaNaFolha(folha, linha.func.id) ? Reaberta : Fechada
  return <Bloco previa={previa} linha={linha} folha={folha} paga={paga} />
}

/** Quem já está noutra empresa não aparece na Pré-folha de quem só cuida desta: fecha-se pela linha que lhe foi paga. */
export function ReabertaQueMudouDeEmpresa({ folha, paga }: Pick<NaFolha, 'folha' | 'paga'>) {
  const { ator } = useAuth()
  const { pedir, ocupado } = usePedidoDoFechamento()
  const reaberta = pessoaReabertaNaFolha(folha, paga.funcionarioId)
  // Restricted to someone whose limits list at least one company; an empty list hides the notice.
  const pode = reaberta && !!ator && fechaAFolha(ator) && limitesDe(ator).empresas.length > 0
  // The hook has to run on each render, so the condition chooses between the id and null instead
  // of skipping the call.
  const { data: ficha, carregando } = useDoc('funcionarios_quadro', pode ? paga.funcionarioId : null)
  // Waits for the reading to end, because a record still on its way would look like a missing one.
  // When the record is found, this notice stays out.
  if (!pode || carregando || ficha) return null
  // No signature is passed, since nothing is recalculated here.
  const fechar = () => pedir('fechar de novo esta pessoa', () => fecharDeNovo(folha.id, paga))
  const botao = (
    <Botao disabled={ocupado} onClick={fechar}>
      Fechar de novo só esta pessoa
    </Botao>
  )
  return <Aviso acoes={botao}>Esta pessoa foi reaberta nesta folha e já está em outra empresa.</Aviso>
}
