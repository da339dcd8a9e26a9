/*
 * Shows the state of a month's closing and lets the user download the accountant's package, close
 * the month or reopen it. The card builds the package once from the request and takes the status
 * sentence, the notices, the badge and the download from that same object. Closing goes through a
 * confirmation window, which lists what will remain pending and hands the request to
 * fecharEBaixar. Only a user who passes fechaOFinanceiro gets the close and reopen buttons;
 * downloading does not depend on it.
 */
import { Download, Lock } from 'lucide-react'
import { useMemo, useState } from 'react'
import { mesAnterior, proximaCompetencia } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { comPontoFinal } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso, ListaDeAvisos } from '@/data/ui/avisos/Aviso'
import { IconeDeGravidade } from '@/data/ui/avisos/gravidade'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao, Cartao } from '@/data/ui/pagina/Cartao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { baixarPacoteDoContador, fecharEBaixar } from '../acoes'
import { type AvisoDoFechamento, checklistDoFechamento } from '../checklistDoFechamento'
import { fechaOFinanceiro } from '../fechamentoDoMes'
import {
  avisosDaFolha,
  montarPacoteDoContador,
  type PedidoDoPacote,
  situacaoDoPacote,
} from '../pacote/pacoteDoContador'
import { HistoricoDoMes, ReabrirOMes } from './reabertura'

/**
 * Two vocabularies meet here: the closing's 'impeditivo' becomes the icon's 'impede', and anything
 * else is shown as attention. The index serves as key because the notices carry no id.
 */
const Pendencias = ({ avisos }: { avisos: readonly AvisoDoFechamento[] }) => (
  <ListaDeAvisos aVista={4}>
    {avisos.map(({ gravidade, texto, acao }, i) => (
      <p key={i} className="flex items-start gap-2 leading-5 text-slate-900">
        <IconeDeGravidade gravidade={gravidade === 'impeditivo' ? 'impede' : 'atencao'} className="mt-[2.5px]" />
        <span className="min-w-0">
          {texto} <span className="text-slate-600">{acao}</span>
        </span>
      </p>
    ))}
  </ListaDeAvisos>
)

/**
 * Pending items are listed but do not disable the main button: the month can be closed with them
 * outstanding. The card mounts this window only while it is open, so each opening starts afresh.
 */
function JanelaDeFechar({ pedido, aoSair }: { pedido: PedidoDoPacote; aoSair: () => void }) {
  const { competencia: mes, fechadoAte, empresaNome, hoje } = pedido
  const notify = useToast()
  const { gravar, gravando } = useGravacao()
  // O mês fecha para todas as empresas: aqui as pendências são as do grupo.
  const pendencias = useMemo(
    () => [...checklistDoFechamento({ ...pedido, mes }).pendencias, ...avisosDaFolha(pedido).map(({ texto }) => texto)],
    [pedido, mes],
  )

  // The window closes only when the write reports success; after a failure it stays open for
  // another try. The request is passed on instead of the card's package, which was built while the
  // month was open and carries `fechada` false.
  async function fechar() {
    if (await gravar(() => fecharEBaixar(pedido, notify), 'fechar o mês')) aoSair()
  }

  // Months are compared as YYYY-MM text, which sorts by date. Closing 2025-03 when closed up to
  // 2025-01 gives '2025-01' < '2025-02', so the notice says 02/2025 onwards closes too; closed up
  // to 2025-02, there is no notice. With nothing closed yet, '' sorts before every month and the
  // notice appears without a starting month. The other warning depends on today's date beginning
  // with the month being closed.
  return (
    <Janela
      open
      title={`Fechar ${mesBr(mes)}?`}
      aoFechar={aoSair}
      principal={{ rotulo: 'Fechar e baixar o pacote', fazendo: 'Fechando…', gravando, aoClicar: fechar }}
    >
      <div className="flex flex-col gap-3 text-sm text-slate-700">
        <p>
          Nada dessa competência se cria, muda ou cancela, em empresa nenhuma do grupo; pagar, receber e conciliar
          continuam valendo. {empresaNome && `O pacote sai só de ${comPontoFinal(empresaNome)}`}
        </p>
        {(fechadoAte ?? '') < mesAnterior(mes) && (
          <Aviso>
            Fecham junto os meses anteriores{fechadoAte && `, desde ${mesBr(proximaCompetencia(fechadoAte))}`}.
          </Aviso>
        )}
        {hoje.startsWith(mes) && <Aviso>Este mês ainda não acabou: nada mais se lança nele.</Aviso>}
        {pendencias.length > 0 && (
          <>
            <p className="font-medium text-slate-900">Fica pendente:</p>
            <ul className="flex list-disc flex-col gap-1 pl-5">
              {pendencias.map((texto, i) => (
                <li key={i}>{texto}</li>
              ))}
            </ul>
          </>
        )}
      </div>
    </Janela>
  )
}

export function CartaoDoFechamento({ pedido, depreciacao }: { pedido: PedidoDoPacote; depreciacao: number }) {
  const { competencia: mes, fechadoAte } = pedido
  const { ator } = useAuth()
  const notify = useToast()
  // Opening the window is local state, so it is lost when the card is mounted again.
  const [fechando, setFechando] = useState(false)
  // Rebuilding goes by the identity of `pedido`: a caller that creates a new object on each render
  // makes the whole package be assembled each time.
  const pacote = useMemo(() => montarPacoteDoContador(pedido), [pedido])
  // Without a signed-in user this is false and both buttons stay hidden.
  const podeFechar = !!ator && fechaOFinanceiro(ator)

  // Saves the package already on screen, so the files agree with the notices the user has just
  // read.
  function baixar() {
    try {
      baixarPacoteDoContador(pacote)
    } catch (erro) {
      // An exception while producing the file becomes a message on screen instead of being lost in
      // the click handler.
      notify(mensagemDeErro(erro, 'baixar o pacote'), 'error')
    }
  }

  // The close and reopen buttons exclude each other through `pacote.fechada`. The `!` on
  // fechadoAte leans on a closed month implying that a closing limit exists. The depreciation note
  // appears only above zero, to explain why the package's result differs from the one on the
  // panel.
  return (
    <Cartao>
      <CabecalhoDoCartao
        apoio={fechadoAte ? `O financeiro está fechado até ${mesBr(fechadoAte)}.` : 'Nenhum mês foi fechado ainda.'}
        acoes={
          <>
            <Botao variante="secundario" icone={<Download aria-hidden size={16} />} onClick={baixar}>
              Baixar o pacote
            </Botao>
            {podeFechar && pacote.fechada && <ReabrirOMes mes={mes} fechadoAte={fechadoAte!} />}
            {podeFechar && !pacote.fechada && (
              <Botao icone={<Lock aria-hidden size={16} />} onClick={() => setFechando(true)}>
                Fechar {mesBr(mes)}
              </Botao>
            )}
          </>
        }
      >
        Fechamento e pacote do contador{' '}
        <Selo tom={pacote.fechada ? 'ok' : 'neutro'}>{pacote.fechada ? 'Fechado' : 'Aberto'}</Selo>
      </CabecalhoDoCartao>
      <div className="flex flex-col gap-3 text-sm">
        <p className="font-medium text-slate-900">{situacaoDoPacote(pacote)}</p>
        <Pendencias avisos={pacote.avisos} />
        {depreciacao > 0 && (
          <p className="text-xs text-slate-600">
            O resultado do pacote não leva os {formatarCentavos(depreciacao)} de depreciação calculada, que o painel e a
            DRE descontam: essa quem lança é o contador.
          </p>
        )}
        <HistoricoDoMes mes={mes} />
      </div>
      {fechando && <JanelaDeFechar pedido={pedido} aoSair={() => setFechando(false)} />}
    </Cartao>
  )
}
