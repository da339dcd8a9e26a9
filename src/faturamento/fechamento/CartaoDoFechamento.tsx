/*
 * Lets a person choose a finished month, see what is still pending in it and close it.
 * CartaoDoFechamento picks the month and gives it to ConferenciaDoMes, which reads the pending
 * items and asks podeFecharOMes whether they allow closing and whether a justification is due.
 * Starting, giving up and closing all go through agir to registrarAcaoDoMes, but closing must
 * first get past the field errors, any other reason against it and a confirmation.
 */
import { useState } from 'react'
import type { Dia, Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao, Cartao } from '@/data/ui/pagina/Cartao'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import type { FechamentoDoFaturamento } from './controle'
import { type Impedimento, MINIMO_JUSTIFICATIVA_DO_FECHAMENTO, mesesParaFechar, podeFecharOMes } from './fecharOMes'
import { registrarAcaoDoMes } from './registrarAcaoDoMes'
import { useImpedimentosDoMes } from './useImpedimentosDoMes'

interface Props {
  fechamento: FechamentoDoFaturamento
  hoje: Dia
  podeFechar: boolean
}

/**
 * These keys are also the acts that agir accepts, so reopening can't be sent from this card, and a
 * new act needs its phrase here first.
 */
const AVISOS = {
  iniciar: (mes: string) => `Fechamento de ${mes} começado — os colegas veem que você está conferindo.`,
  desistir: (mes: string) => `Fechamento de ${mes} deixado para depois.`,
  fechar: (mes: string) => `Faturamento de ${mes} fechado.`,
}

/**
 * An empty list is worded in two ways, because whoever can't close the month may see only some
 * companies and clients: for them, nothing pending doesn't mean the whole month is ready.
 */
const Pendencias = ({ impedimentos, podeFechar }: { impedimentos: readonly Impedimento[]; podeFechar: boolean }) =>
  impedimentos.length ? (
    impedimentos.map(({ tipo, titulo, exemplos }) => (
      <Aviso key={titulo} gravidade={tipo === 'bloqueia' ? 'impede' : 'atencao'}>
        <p className="font-medium">{titulo}</p>
        {exemplos.length > 0 && <p className="text-xs">{exemplos.join('; ')}</p>}
      </Aviso>
    ))
  ) : (
    <Aviso gravidade="certo">
      {podeFechar
        ? 'Nada pendente: contratos faturados, sem previstas, medições ou pedidos à espera.'
        : 'Nada pendente nas empresas e nos clientes que você vê.'}
    </Aviso>
  )

function ConferenciaDoMes({ mes, fechamento: { fechadoAte, fechando }, hoje, podeFechar }: Props & { mes: Mes }) {
  const { leitura, impedimentos } = useImpedimentosDoMes(mes, fechadoAte, hoje)
  const [justificativa, setJustificativa] = useState('')
  const [falha, setFalha] = useState('')
  const { gravar, gravando } = useGravacao({ frase: mensagemDeErroDaFatura, mostrarErro: setFalha })
  // Worked out again on every render, so motivo follows both the pending items and the text being
  // typed.
  const { precisaJustificar, motivo } = podeFecharOMes(impedimentos, justificativa)
  // motivo belongs to the field only while a justification is due. In the other case the field
  // isn't on screen, and fechar shows the reason as the card's alert.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({ justificativa: precisaJustificar && motivo }))
  // Has to stay below the hooks: returning before them while loading would change how many run
  // from one render to the next. It also keeps the closing button off the screen until the pending
  // items have been read.
  if (leitura.carregando || leitura.erro)
    return (
      <AguardarLeitura leitura={leitura} oQue="os lançamentos">
        {null}
      </AguardarLeitura>
    )

  // The success phrase is returned only after the await, so a write that fails doesn't announce
  // that it worked.
  const agir = (acao: keyof typeof AVISOS, alvo: Mes, texto = '') =>
    gravar(async () => {
      await registrarAcaoDoMes({ acao, mes: alvo, motivo: texto })
      return AVISOS[acao](mesBr(alvo))
    }, 'o fechamento do mês')

  async function fechar() {
    if (cobrarErros()) return
    // Catches a reason that has no field to sit under, before the person is asked to confirm
    // something that can't go ahead.
    if (motivo) return setFalha(motivo)
    const pergunta = {
      titulo: `Fechar o faturamento até ${mesBr(mes)}?`,
      mensagem:
        'Nenhuma fatura desse mês, ou de antes, poderá ser criada, emitida, alterada ou cancelada, em nenhuma empresa. Receber e cobrar continuam valendo. Só o Admin reabre.',
      confirmar: 'Fechar o mês',
    }
    // The text goes along only while it is required. If the pending items were settled after it
    // was typed, the field disappears but the state remains, and an empty reason is sent in its
    // place.
    if (await pedirConfirmacao(pergunta)) await agir('fechar', mes, precisaJustificar ? justificativa : '')
  }

  return (
    <div className="flex flex-col gap-3">
      {fechando && (
        <Aviso gravidade="info">
          {fechando.por} está conferindo o fechamento de {mesBr(fechando.mes)}.
        </Aviso>
      )}
      <Pendencias impedimentos={impedimentos} podeFechar={podeFechar} />
      {podeFechar && precisaJustificar && (
        <CampoForm
          label="Por que fechar com pendências"
          required
          error={erros.justificativa}
          hint={`Pelo menos ${MINIMO_JUSTIFICATIVA_DO_FECHAMENTO} letras. Fica na trilha do mês, com as pendências.`}
        >
          <CaixaDeTexto
            maxLength={2000}
            value={justificativa}
            aoMudar={texto => {
              setJustificativa(texto)
              // An alert about the previous attempt would otherwise stay beside text that has
              // already changed.
              setFalha('')
            }}
          />
        </CampoForm>
      )}
      {falha && (
        <Aviso gravidade="impede" papel="alert">
          {falha}
        </Aviso>
      )}
      {podeFechar ? (
        <div className="flex flex-wrap justify-end gap-2">
          <Botao
            variante="secundario"
            disabled={gravando}
            onClick={() => (fechando ? agir('desistir', fechando.mes) : agir('iniciar', mes))}
          >
            {fechando ? 'Desistir do fechamento' : 'Começar a conferência'}
          </Botao>
          <Botao disabled={gravando} onClick={fechar}>
            Fechar {mesBr(mes)}
          </Botao>
        </div>
      ) : (
        <p className="text-sm text-slate-600">
          Só fecha o mês quem edita o faturamento de todas as empresas e clientes.
        </p>
      )}
    </div>
  )
}

export function CartaoDoFechamento(props: Props) {
  const { fechadoAte, fechando } = props.fechamento
  const meses = mesesParaFechar(fechadoAte, props.hoje)
  const [escolhido, escolher] = useState('')
  // The person's choice comes first, then the month under conference, each only if it can still be
  // closed. Failing both, it is the oldest open month when something was closed before, or the
  // latest finished one when nothing was: with March to May open, March in the first case and May
  // in the second. A choice that has since been closed is passed over without resetting the state.
  const mes = [escolhido, fechando?.mes].find(um => um && meses.includes(um)) ?? meses.at(fechadoAte ? 0 : -1)
  // With no month left to close, at() gives undefined and the card has nothing to confer.
  if (!mes)
    return (
      <Cartao>
        <Vazio
          titulo="Todos os meses que terminaram estão fechados."
          dica="O mês corrente se fecha depois do último dia."
        />
      </Cartao>
    )
  // The key on ConferenciaDoMes remounts it when the month changes, so a justification or an error
  // from one month isn't carried over to the next.
  return (
    <Cartao>
      <CabecalhoDoCartao
        apoio="Fechar um mês fecha também os anteriores que estiverem abertos."
        acoes={
          <CampoMes setas aria-label="Mês a fechar" de={meses[0]} ate={meses.at(-1)} valor={mes} aoMudar={escolher} />
        }
      >
        Conferir e fechar
      </CabecalhoDoCartao>
      <ConferenciaDoMes key={mes} mes={mes} {...props} />
    </Cartao>
  )
}
