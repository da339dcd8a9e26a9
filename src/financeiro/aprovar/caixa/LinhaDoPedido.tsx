/*
 * Draws one request as a row, with its origin, warnings, due date, value, attachments and the
 * buttons its type allows. capacidadesDaCaixa settles which buttons appear, while the decision
 * itself goes up through aoDecidir or aoAbrirPainel and comes back as ocupado and falha. The only
 * state kept here is which attachment is open.
 */
import { Paperclip } from 'lucide-react'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { VisualizadorDeAnexo } from '@/data/arquivos/VisualizadorDeAnexo'
import type { Dia } from '@/data/calendario/dias'
import { diaBr, quantidadeComNome } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { CaixaDaLinha } from '@/data/ui/listas/CaixaDaLinha'
import { Botao } from '@/data/ui/pagina/Botao'
import { useNomeDaEmpresa } from '../useNomeDaEmpresa'
import {
  type Anexo,
  capacidadesDaCaixa,
  type Decisao,
  type PedidoNaCaixa,
  rotulosDosTipos,
  valorDoPedido,
} from './caixa'
import { diasDeEspera } from './listaDePedidos'

interface Props {
  pedido: PedidoNaCaixa
  hoje: Dia
  /**
   * Each text doubles as the React key of its paragraph, so one request must not carry the same
   * text twice.
   */
  avisos: readonly string[]
  falha?: string | null
  ocupado: boolean
  marca: { checked: boolean; aoMudar: (marcado: boolean) => void }
  aoDecidir: (decisao: Decisao) => void
  aoAbrirPainel: () => void
}

function Anexos({ anexos }: { anexos: readonly Anexo[] }) {
  // Holds the attachment itself rather than a flag, so one viewer serves the whole list; null
  // means closed. The url is the React key of each button, so it has to be unique within a
  // request.
  const [aberto, abrir] = useState<Anexo | null>(null)
  return (
    <>
      {anexos.map(anexo => (
        <Botao key={anexo.url} variante="fantasma" icone={<Paperclip size={14} />} onClick={() => abrir(anexo)}>
          {anexo.nome}
        </Botao>
      ))}
      {aberto && <VisualizadorDeAnexo url={aberto.url} titulo={aberto.nome} aoFechar={() => abrir(null)} />}
    </>
  )
}

export function LinhaDoPedido({ pedido, hoje, avisos, falha, ocupado, marca, aoDecidir, aoAbrirPainel }: Props) {
  const irPara = useNavigate()
  const { aprovar, recusar, emLote, porQueAbrir, decideNoPainel } = capacidadesDaCaixa[pedido.tipo]
  const espera = diasDeEspera(pedido, hoje)
  // Empty parts are dropped by filter(Boolean) before joining, so a request without contraparte
  // leaves no stray separator. useNomeDaEmpresa is a hook called inside this literal: it must stay
  // unconditional, or React's hook order breaks between renders. A wait of 0 days reads 'chegou
  // hoje'.
  const origem = [
    rotulosDosTipos[pedido.tipo],
    pedido.contraparte,
    useNomeDaEmpresa()(pedido.empresaId),
    pedido.solicitanteNome && `pediu: ${pedido.solicitanteNome}`,
    espera ? `na fila há ${quantidadeComNome(espera, 'dia', 'dias')}` : 'chegou hoje',
  ]
  // Every button made here shares ocupado, so none can be clicked while a decision is running.
  const botao = (rotulo: string, aoClicar: () => void) => (
    <Botao variante="escritorio" disabled={ocupado} onClick={aoClicar}>
      {rotulo}
    </Botao>
  )
  // For types without emLote the checkbox is invisible but keeps its width, so titles line up with
  // the other rows; on narrow screens it is removed. In the badge, a day before hoje gives 'grave'
  // and 'Venceu', the same day 'atencao', a later one 'neutro'. The panel or open button shows
  // even when neither aprovar nor recusar does.
  return (
    <article
      aria-label={pedido.titulo}
      className="flex gap-3 rounded-lg border border-slate-200 bg-white px-3 py-2 text-sm"
    >
      <CaixaDaLinha
        rotulo={`Escolher ${pedido.titulo}`}
        {...marca}
        className={juntarClasses('relative top-0.5', !emLote && 'invisible max-sm:hidden')}
      />
      <div className="flex min-w-0 flex-1 flex-wrap items-start gap-x-4 gap-y-2">
        <div className="min-w-0 flex-1 basis-72 break-words">
          <p className="text-slate-700">
            <span className="mr-1.5 font-medium text-slate-900 max-sm:block">{pedido.titulo}</span>{' '}
            {pedido.detalhe && <span>{pedido.detalhe}</span>}
          </p>
          <p className="mt-0.5 text-xs text-slate-600">{origem.filter(Boolean).join(' · ')}</p>
          {porQueAbrir && <p className="mt-0.5 text-xs text-slate-600 italic">{porQueAbrir}</p>}
          {avisos.map(aviso => (
            <p key={aviso} className="mt-0.5 text-xs font-medium text-amber-800">
              {aviso}
            </p>
          ))}
        </div>
        <div className="flex flex-col gap-1.5 max-sm:w-full sm:items-end">
          <div className="flex flex-wrap items-center gap-2">
            {pedido.vence && (
              <Selo tom={pedido.vence < hoje ? 'grave' : pedido.vence === hoje ? 'atencao' : 'neutro'}>
                {pedido.vence < hoje ? 'Venceu' : 'Vence'} em {diaBr(pedido.vence)}
              </Selo>
            )}
            <span className="font-semibold text-slate-900 tabular-nums">{valorDoPedido(pedido)}</span>
          </div>
          <div className="flex flex-wrap items-center gap-2">
            <Anexos anexos={pedido.anexos} />
            {decideNoPainel
              ? botao('Conferir e decidir', aoAbrirPainel)
              : botao('Abrir', () => irPara(pedido.endereco))}
            {recusar && botao('Recusar', () => aoDecidir('recusar'))}
            {aprovar && botao('Aprovar', () => aoDecidir('aprovar'))}
          </div>
        </div>
        {falha && (
          <Aviso gravidade="impede" className="w-full">
            {falha}
          </Aviso>
        )}
      </div>
    </article>
  )
}
