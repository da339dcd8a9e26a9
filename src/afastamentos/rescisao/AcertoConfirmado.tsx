/*
 * Shows a confirmed dismissal with its saved term, its warnings and the actions still open. The
 * figures come from the saved rescisao; a live calculation runs beside it only to tell what has
 * changed since. Undoing and redoing depend on the rescisao, its accounts and the person's eSocial
 * events, and their buttons also on the user's right to handle eSocial. When only rectifying is
 * left, the comparison, the exit notices and those two buttons are not drawn.
 */
import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { fichaNaData } from '@/cadastro/contrato/vigenciaContratual'
import { cuidaDoEsocial } from '@/cadastro/esocial/direitos'
import { mensagemDoErroDoEsocial, pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { AvisoDeQuemAindaEntra } from '@/cadastro/saida/AvisoDeQuemAindaEntra'
import { AvisoDoQueTemConsigo } from '@/cadastro/saida/AvisoDoQueTemConsigo'
import { SITUACAO_ATIVO } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { dataHoraBrAs, diaBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { DesligamentoNoEsocial } from '@/esocial/pessoas/desligamento/DesligamentoNoEsocial'
import {
  contasDaRescisao,
  fraseDoQueMudou,
  MENOR_MOTIVO_DE_DESFAZER,
  podeDesfazer,
  podeMudarOTermo,
  type Rescisao,
  reparticaoDoLiquido,
  situacaoDaContaDaRescisao,
} from '@/folha/rescisao/rescisaoConfirmada'
import { ROTULOS_DOS_TIPOS_DE_DESLIGAMENTO } from '@/folha/rescisao/tiposDeDesligamento'
import { useAuth } from '@/sessao/contexto'
import { oQueMudouDepois, porQueMudou } from './depoisDaConfirmacao'
import { ImprimirOTermo, RODAPE_DO_ACERTO, TermoNaTela } from './TermoNaTela'
import { useAcerto } from './useAcerto'

interface Props {
  func: Funcionario
  rescisao: Rescisao
  avisos: readonly string[]
  /** O contrato é anterior ao de agora: já não se desfaz nem se refaz. */
  soRetifica: boolean
  /**
   * The callbacks leave the next step to the parent: this component changes no view by itself.
   */
  aoRefazer: () => void
  aoDesfazer: () => void
  aoRetificar: () => void
  aoGerar: () => void
}

/**
 * The status and exit date in the message come from fichaAntes, saved in the rescisao, and not
 * from the current record. An empty status is shown as SITUACAO_ATIVO, and the exit date is left
 * out when there was none.
 */
const pedirOMotivo = ({ fichaAntes: { status, desligamentoEm } }: Rescisao) =>
  pedirTexto({
    titulo: 'Desfazer a confirmação do desligamento',
    tom: 'perigo',
    mensagem: [
      `• A ficha volta a como estava antes da confirmação (${status || SITUACAO_ATIVO}${desligamentoEm ? `, saída ${diaBr(desligamentoEm)}` : ''}).`,
      '• A lotação e o rosto que a confirmação desligou voltam.',
      '• A conta a pagar da rescisão vira Cancelada (o Financeiro vê o motivo).',
      '• O rascunho do desligamento no eSocial é descartado. A rescisão fica no histórico como desfeita.',
    ].join('\n'),
    rotulo: 'Motivo',
    minimo: MENOR_MOTIVO_DE_DESFAZER,
    maximo: 500,
    confirmar: 'Desfazer',
  })

/** A conta de agora, ao vivo; enquanto se lê, ou se falta alguma leitura, nada se diz. */
function OQueMudouDepois({ func, rescisao }: Pick<Props, 'func' | 'rescisao'>) {
  // Calculated for the confirmed last day, so that both sides of the comparison speak of the same
  // exit.
  const { acerto, leitura, baseLegal } = useAcerto(func, rescisao.dtDeslig)
  if (!acerto || !leitura) return null
  // The same set of data answers what changed and why, so the two paragraphs cannot disagree about
  // the day or the readings used.
  const deAgora = { ...leitura, func, hoje: hoje() }
  const frase = fraseDoQueMudou(rescisao, oQueMudouDepois(rescisao, deAgora, baseLegal))
  // An empty phrase draws no notice at all; an empty explanation leaves its paragraph in place,
  // hidden by CSS.
  return (
    frase && (
      <Aviso>
        <p>{frase}</p>
        <p className="mt-1 empty:hidden">{porQueMudou(rescisao, deAgora, baseLegal)}</p>
      </Aviso>
    )
  )
}

export function AcertoConfirmado({
  func,
  rescisao,
  avisos,
  soRetifica,
  aoRefazer,
  aoDesfazer,
  aoRetificar,
  aoGerar,
}: Props) {
  const { ator } = useAuth()
  const { data: eventos } = useCollection('esocial_eventos', onde('referencia.funcionarioId', '==', func.id))
  const [falha, setFalha] = useState('')
  // Errors go to falha, shown in the footer beside the buttons, and ocupado keeps both buttons off
  // while a request runs.
  const { gravar, gravando: ocupado } = useGravacao({ frase: mensagemDoErroDoEsocial, mostrarErro: setFalha })
  const { termo, origem, dtDeslig, confirmadaEm, confirmadaPor } = rescisao
  // Both decisions read the same locks. Each gives pode, which enables its button, and porque, the
  // reason shown when undoing is refused.
  const travas = { rescisao, eventos, contas: contasDaRescisao(rescisao) }
  const [refazer, desfazer, conta] = [
    podeMudarOTermo(travas),
    podeDesfazer(travas),
    situacaoDaContaDaRescisao(rescisao),
  ]
  // False while there is no ator, so the eSocial block and the buttons stay hidden until the user
  // is known.
  const mexe = !!ator && cuidaDoEsocial(ator)

  async function pedirParaDesfazer() {
    // An empty answer ends here, before anything is sent to the server.
    const motivo = await pedirOMotivo(rescisao)
    if (!motivo) return
    await gravar(async () => {
      const { avisos } = await pedirAoEsocial<typeof import('./servidor/desfazerConfirmacaoDoDesligamento.acao')>({
        acao: 'desfazerConfirmacaoDoDesligamento',
        funcionarioId: func.id,
        motivo,
      })
      // Reached only when the server answered without an error, so a failed request leaves this
      // view, and its message, on screen. The avisos joined below are those of the answer, not the
      // component's prop of the same name.
      aoDesfazer()
      return ['Confirmação desfeita.', ...avisos].join(' ')
    })
  }

  // The notice about who still gets in waits for the last day: for an exit on 2025-06-10 it
  // appears from that day on. With soRetifica, aoGerar is withheld from the eSocial block while
  // aoRetificar stays. The printed term takes the record as of dtDeslig instead of today's, along
  // with the saved entry and term, so a reprint does not use the live calculation.
  return (
    <>
      <Aviso gravidade="certo">
        <b>Desligamento confirmado</b> por {confirmadaPor} em {dataHoraBrAs(confirmadaEm)}:{' '}
        {ROTULOS_DOS_TIPOS_DE_DESLIGAMENTO[origem.calculo.motivo]}, último dia {diaBr(dtDeslig)}.
        {conta && ` Conta ${conta.texto}.`}
      </Aviso>
      {!soRetifica && <OQueMudouDepois func={func} rescisao={rescisao} />}
      {!soRetifica && dtDeslig <= hoje() && <AvisoDeQuemAindaEntra ficha={func} />}
      {!soRetifica && <AvisoDoQueTemConsigo ficha={func} />}
      {mexe && (
        <DesligamentoNoEsocial
          f={func}
          dtDeslig={dtDeslig}
          aoRetificar={aoRetificar}
          aoGerar={soRetifica ? undefined : aoGerar}
        />
      )}
      {avisos.map(aviso => (
        <Aviso key={aviso}>{aviso}</Aviso>
      ))}
      {mexe && !soRetifica && !desfazer.pode && (
        <Aviso gravidade="info">
          <p>{desfazer.porque}</p>
          {refazer.porque && <p className="mt-1">{refazer.porque}</p>}
        </Aviso>
      )}
      <TermoNaTela termo={termo} />
      <p className="text-xs text-slate-600">{reparticaoDoLiquido(termo.verbas, termo.liquidoCentavos)?.explicacao}</p>
      <div className={RODAPE_DO_ACERTO}>
        {falha && (
          <Aviso gravidade="impede" papel="alert" className="basis-full">
            {falha}
          </Aviso>
        )}
        {mexe && !soRetifica && (
          <>
            <Botao variante="secundario" disabled={ocupado || !desfazer.pode} onClick={() => void pedirParaDesfazer()}>
              Desfazer a confirmação
            </Botao>
            <Botao variante="secundario" disabled={ocupado || !refazer.pode} onClick={aoRefazer}>
              Refazer o termo
            </Botao>
          </>
        )}
        <ImprimirOTermo func={fichaNaData(func, dtDeslig)} entrada={origem.calculo} termo={termo} />
      </div>
    </>
  )
}
