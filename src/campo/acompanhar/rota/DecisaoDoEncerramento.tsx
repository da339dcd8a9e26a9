/*
 * Shows a route's closing request in one of three ways: nothing when there is none, a notice once
 * it is decided, or the pending request with what is missing and the buttons to decide. Both
 * buttons ask first, then call decidirEncerramento inside gravar, which shares one busy flag
 * between them. No copy of the decision is kept here, so the notice replaces the buttons when a
 * new execucao arrives through the props.
 */
import { dataHoraBrAs } from '@/data/calendario/textos'
import { MAXIMO_DA_RECUSA, MINIMO_DA_RECUSA } from '@/data/texto/motivoDaRecusa'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao, pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDaChamada } from '../../checklists/modelos/tratativa'
import { decidirEncerramento } from '../../visitar/decidirEncerramento'
import { decideEncerramento } from '../../visitar/direitos'
import {
  type ExecucaoVisita,
  faltasDaVisita,
  JA_NAO_CONTINUA,
  jaNaoContinua,
  type ParadaDaRota,
  textoDasFaltas,
} from '../../visitar/visitaEstado'

interface Props {
  execucao: ExecucaoVisita
  /**
   * Decides which posts are checked for what is missing, so it should hold the stops with no visit
   * too.
   */
  paradas: readonly ParadaDaRota[]
}

/** O pedido de fechar uma rota que não ficou completa, para a base aprovar ou recusar. */
export function DecisaoDoEncerramento({ execucao, paradas }: Props) {
  const { ator } = useAuth()
  const { gravar, gravando } = useGravacao({
    frase: erro => mensagemDaChamada(erro, 'Não consegui gravar a decisão — tente de novo.'),
  })
  const { encerramento, supervisorNome } = execucao
  // Must stay below the hooks: React needs them called in the same order on every render, with or
  // without a request.
  if (!encerramento) return null
  const { decisao, origem, pedidoEm, motivo, justificativa, decididoPorNome, decididoEm, motivoRecusa } = encerramento

  // Any decision other than "aprovada" is worded as a refusal here, and a missing name becomes "A
  // base".
  if (decisao !== 'pendente')
    return (
      <Aviso gravidade={decisao === 'aprovada' ? 'info' : 'atencao'}>
        {decididoPorNome || 'A base'} {decisao === 'aprovada' ? 'aprovou' : 'recusou'} o encerramento em{' '}
        {dataHoraBrAs(decididoEm)}
        {motivoRecusa ? `: ${motivoRecusa}` : '.'}
        {justificativa && (
          <p className="mt-1">
            {jaNaoContinua(encerramento) ? justificativa : `O supervisor tinha escrito: “${justificativa}”`}
          </p>
        )}
      </Aviso>
    )

  // Goes through the stops and not the visits, so a post without a visit is also checked, with
  // undefined. Posts lacking nothing vanish from the list.
  const faltam = paradas.flatMap(({ postoId, postoNome }) => {
    const faltas = faltasDaVisita(execucao.visitas.find(visita => visita.postoId === postoId))
    return faltas.length ? `${postoNome}: ${textoDasFaltas(faltas)}` : []
  })

  async function aprovar() {
    const sim = await pedirConfirmacao({
      titulo: 'Encerrar a rota sem completar?',
      mensagem: 'Ela fica encerrada com a justificativa, e o supervisor é avisado.',
      confirmar: 'Aprovar o encerramento',
    })
    if (!sim) return
    // The success phrase is returned only after the call resolves; a rejection leaves the function
    // before reaching it, and the text for errors comes from frase above.
    await gravar(async () => {
      await decidirEncerramento({ execId: execucao.id, decisao: 'aprovar', motivo: null })
      return 'Encerramento aprovado.'
    })
  }

  async function recusar() {
    // The length limits are handed to the question itself; nothing below measures the text again.
    const escrito = await pedirTexto({
      titulo: 'Recusar o encerramento',
      mensagem: 'A rota volta para o supervisor continuar.',
      rotulo: 'Motivo da recusa',
      ajuda: 'O supervisor vai ler.',
      minimo: MINIMO_DA_RECUSA,
      maximo: MAXIMO_DA_RECUSA,
      confirmar: 'Recusar',
    })
    // Null means there is no text to send, so nothing is written.
    if (escrito === null) return
    await gravar(async () => {
      await decidirEncerramento({ execId: execucao.id, decisao: 'recusar', motivo: escrito })
      return 'Encerramento recusado: a rota voltou para o supervisor.'
    })
  }

  // When true, the justificativa becomes the title instead of a quotation, and the refusal button
  // gives way to an explanation: refusing hands the route back to the supervisor to continue,
  // which is no longer possible.
  const semQuemAAcabe = jaNaoContinua(encerramento)
  // With no ator loaded this is false, and the section shows the sentence about a colleague
  // deciding in place of the buttons.
  const decide = !!ator && decideEncerramento(ator, execucao)
  return (
    <section aria-label="Pedido de encerramento" className="cartao flex flex-col gap-3 border-amber-300 bg-amber-50">
      <div>
        <h3 className="font-semibold text-slate-900">
          {semQuemAAcabe && justificativa}
          {!semQuemAAcabe &&
            (origem === 'servidor'
              ? 'A rota chegou como concluída sem estar completa'
              : `${supervisorNome} pediu para encerrar sem completar`)}
        </h3>
        <p className="text-sm text-slate-700">
          {[dataHoraBrAs(pedidoEm), motivo, !semQuemAAcabe && justificativa && `“${justificativa}”`]
            .filter(Boolean)
            .join(' · ')}
        </p>
      </div>
      <ul className="list-disc pl-5 text-sm text-slate-800">
        {faltam.map(falta => (
          <li key={falta}>{falta}</li>
        ))}
      </ul>
      {decide ? (
        <div className="flex flex-wrap items-center gap-2">
          <Botao disabled={gravando} onClick={aprovar}>
            Aprovar o encerramento
          </Botao>
          {semQuemAAcabe ? (
            <p className="text-sm text-slate-700">{JA_NAO_CONTINUA}</p>
          ) : (
            <Botao variante="secundario" disabled={gravando} onClick={recusar}>
              Recusar
            </Botao>
          )}
        </div>
      ) : (
        <p className="text-sm text-slate-700">Quem fez a rota não decide o encerramento dela: um colega decide.</p>
      )}
    </section>
  )
}
