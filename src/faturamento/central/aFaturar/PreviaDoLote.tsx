/*
 * Shows what a batch would issue before it is issued, and lets the user release held lines, change
 * due dates and decide on grouping. The batch state lives in `lote`: releases and new dates go
 * there, the plan is worked out again and comes back as `previa`. What is kept locally is the line
 * under triage, the grouping choice and a justification worth reusing. The triage dialog is
 * rendered beside the preview window and stays mounted, so it can open on top of it without losing
 * its text.
 */
import { type ReactNode, useState } from 'react'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { corDoTexto, Selo } from '@/data/ui/avisos/Selo'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Valores } from '@/data/ui/pagina/Valores'
import { alvoDaChave, idDoPedidoDoFaturamento } from '../../aprovar/alcadaDoFaturamento'
import { preferenciaDeAgrupamento } from '../../cobrar/agrupada/juntar'
import { ROTULOS_DA_ORIGEM } from '../../emitir/leituraDoAFaturar'
import { ModalDaTriagem } from '../../emitir/ModalDaTriagem'
import type { PropsComLeitura } from '../MolduraDoAFaturar'
import type { LinhaDoPlano, PlanoDeEmissao } from '../planoDeEmissao'
import { CadastroDaLinha, Frases } from './LinhaDoAFaturar'
import { SeguirALei } from './SeguirALei'
import type { Lote } from './useLote'
import { VencimentosPassados } from './VencimentosPassados'

/**
 * Two flags of the plan and the stored approval request decide how a line looks. With emTriagem
 * true, liberada false and a pending request, the line is tinted, its tag says it awaits approval
 * and the button is gone. Without a request the same line offers 'Conferir e liberar'. Once
 * released, the tint and the button disappear and the green tag takes over.
 */
export function LinhaDaPrevia({
  linha,
  aoConferir,
  children,
  ...props
}: PropsComLeitura & { linha: LinhaDoPlano; aoConferir: () => void; children?: ReactNode }) {
  const { item, emTriagem, liberada } = linha
  // The request is found by computing its id again from the action name and the item's key, so
  // changing either argument here would cut the line off from requests already stored.
  const idDoPedido = idDoPedidoDoFaturamento('liberar-triagem', alvoDaChave(item.chave))
  const pedido = props.leitura.controles.pedidos.find(({ id }) => id === idDoPedido)
  // Only a pending request hides the button. One with another status keeps it on a held line,
  // relabelled so the user can look at the approval.
  const espera = pedido?.status === 'pendente'
  const retida = emTriagem && !liberada
  return (
    <li className={juntarClasses('flex flex-col items-start gap-1 px-3 py-2.5 text-sm', retida && 'bg-amber-50')}>
      <p className="flex w-full justify-between gap-4">
        <span className="min-w-0 text-slate-600">
          <strong className="font-medium text-slate-900">
            {props.central.nomes.cliente(item.clienteId) ?? 'Sem cliente'}
          </strong>
          {` · ${mesBr(item.competencia)} · ${ROTULOS_DA_ORIGEM[item.origem]}`}
        </span>
        <span className="shrink-0 font-medium tabular-nums">{formatarCentavos(item.brutoCentavos)}</span>
      </p>
      {liberada && <Selo tom="ok">Liberada da triagem — entra no lote</Selo>}
      {retida && <Selo tom="atencao">{espera ? 'Em triagem — aguardando aprovação' : 'Em triagem'}</Selo>}
      <p className={linha.emitivel ? 'text-slate-800' : 'text-slate-600'}>{linha.oQueFaz}</p>
      <Frases frases={linha.achados.map(({ texto }) => texto)} marca="•" cor="text-slate-800" />
      <Frases frases={linha.alertas} marca="⚠" cor={corDoTexto.atencao} />
      <div className="flex flex-wrap gap-2 empty:hidden">
        {retida && !espera && (
          <Botao variante="secundario" onClick={aoConferir}>
            {pedido ? 'Ver a aprovação' : 'Conferir e liberar'}
          </Botao>
        )}
        <SeguirALei item={item} central={props.central} />
      </div>
      <div className="w-full empty:hidden">
        <CadastroDaLinha item={item} {...props} />
      </div>
      {children}
    </li>
  )
}

/**
 * True when being a first invoice is the sole finding. The length test runs first, which is what
 * makes the non-null assertion on the first entry hold. A line with that finding plus another one
 * gives false, and its justification is then not shared with other lines.
 */
const soPorSerAPrimeira = ({ achados }: LinhaDoPlano) => achados.length === 1 && achados[0]!.tipo === 'primeira-fatura'

interface PropsDaTriagem extends PropsComLeitura {
  /** Nula enquanto nenhuma se confere: fica montada para lembrar o que se escreveu da anterior. */
  linha: LinhaDoPlano | null
  /**
   * The dialog needs no more of the batch than the way to record a release and the dates chosen so
   * far.
   */
  lote: Pick<Lote, 'liberar' | 'vencimentos'>
  aoFechar: () => void
}

export function TriagemDaLinha({ linha, lote, aoFechar, ...props }: PropsDaTriagem) {
  // This hook must run before the null return below, since React needs the same hooks on each
  // render. The text outlives the line it was written for, and is offered again when another line
  // is held just for being a first invoice.
  const [daPrimeira, setDaPrimeira] = useState('')
  if (!linha) return null
  const { item } = linha
  const { chave, origem, brutoCentavos, competencia, clienteId, empresaId, faturaPrevistaId } = item
  // Undefined unless the user gave this item another due date. In that case the date also goes
  // into the request's data; otherwise the field is left out altogether instead of being sent as
  // undefined. The same data names an 'avulsa' item by its invoice id and the other origins by
  // their key.
  const dataVencimento = lote.vencimentos.get(chave)
  const descricao = `${props.central.nomes.cliente(clienteId) ?? 'Sem cliente'} — ${item.descricao}`
  return (
    <ModalDaTriagem
      aberto
      achados={linha.achados}
      resumo={
        <>
          <p className="mb-2">{`${descricao} · ${mesBr(competencia)}`}</p>
          <Valores
            linhas={[
              ['Bruto', formatarCentavos(brutoCentavos)],
              ['Retenções', formatarCentavos(item.retidoCentavos)],
              ['Líquido', formatarCentavos(item.liquidoCentavos), true],
              ['Vencimento', !item.jaPaga && diaBr(item.dataVencimento)],
            ]}
          />
        </>
      }
      {...(soPorSerAPrimeira(linha) && { jaEscrita: daPrimeira, aoJustificar: setDaPrimeira })}
      alvo={{
        chave,
        faturaId: faturaPrevistaId,
        valorCentavos: brutoCentavos,
        competencia,
        clienteId,
        empresaId,
        descricao,
        dados: {
          ...(origem === 'avulsa' ? { origem: 'fatura', faturaId: faturaPrevistaId } : { origem: 'a-faturar', chave }),
          ...(dataVencimento && { dataVencimento }),
        },
      }}
      controles={props.leitura.controles}
      rotuloLiberar="Liberar para o lote"
      aoFechar={aoFechar}
      aoLiberar={registro => {
        // The release is stored under the item's key before the dialog closes, which makes the
        // batch hook recompute the plan with this line released.
        lote.liberar(chave, registro)
        aoFechar()
      }}
    />
  )
}

export function PreviaDoLote({ previa, lote, ...props }: PropsComLeitura & { previa: PlanoDeEmissao; lote: Lote }) {
  const { contratosPorId, clientesPorId } = props.central
  // Keeps the line as it stood when its button was clicked, so its findings and amounts stay put
  // in the dialog while it is open. Null closes the dialog.
  const [emTriagem, setEmTriagem] = useState<LinhaDoPlano | null>(null)
  // The initial choice is computed once, on mount: ticked when all lines prefer grouping, unticked
  // as soon as one prefers otherwise. Later changes to the plan do not overwrite what the user
  // picked.
  const [juntar, setJuntar] = useState(() =>
    previa.linhas.every(
      ({ item: { contratoId = '', clienteId = '' } }) =>
        preferenciaDeAgrupamento(contratosPorId.get(contratoId), clientesPorId.get(clienteId)) === 'juntar',
    ),
  )
  const { ficam, emitiveis } = previa
  // A count of zero stays as 0 in the array and is removed by the Boolean filter. With 2 in triage
  // and 0 events, '2 em triagem' is listed and events are not mentioned.
  const porQueFicam = [
    ficam.triagem && `${ficam.triagem} em triagem`,
    ficam.eventos && pluralizar(ficam.eventos, 'de evento', 'de eventos'),
    ficam.bloqueadas && pluralizar(ficam.bloqueadas, 'bloqueada', 'bloqueadas'),
  ].filter(Boolean)
  return (
    <>
      <Janela
        open
        size="lg"
        title="Prévia da emissão"
        aoFechar={lote.fechar}
        principal={{
          rotulo: `Emitir ${pluralizar(emitiveis, 'fatura', 'faturas')}`,
          fazendo: `Emitindo… ${lote.andamento?.feitos} de ${lote.andamento?.total}`,
          gravando: !!lote.andamento,
          disabled: !emitiveis,
          // The choice is sent even when the box is hidden because one invoice or none can be
          // issued; the batch hook skips grouping below two invoices.
          aoClicar: () => lote.emitir(juntar),
        }}
      >
        <div data-sem-aviso className="flex flex-col gap-3">
          <Valores
            linhas={[
              ['Bruto', formatarCentavos(previa.brutoCentavos)],
              ['Retenções', formatarCentavos(previa.retidoCentavos)],
              ['Líquido', formatarCentavos(previa.liquidoCentavos), true],
            ]}
          />
          {ficam.total > 0 && (
            <Aviso>
              {ficam.total === 1 ? 'Fica de fora' : 'Ficam de fora'}: {porQueFicam.join(', ')} (
              {formatarCentavos(ficam.brutoCentavos)}).
            </Aviso>
          )}
          {emitiveis > 1 && (
            <LinhaDeMarcar
              checked={juntar}
              aoMudar={setJuntar}
              detalhe="As do mesmo pagador, empresa e vencimento saem com um Pix só."
            >
              Juntar em cobranças agrupadas
            </LinhaDeMarcar>
          )}
          <VencimentosPassados
            linhas={previa.linhas}
            vencimentos={lote.vencimentos}
            aoMudar={lote.mudarVencimentos}
            central={props.central}
          />
          <ul className="divide-y divide-slate-200 overflow-hidden rounded-lg border border-slate-200">
            {previa.linhas.map(linha => (
              <LinhaDaPrevia key={linha.item.chave} linha={linha} aoConferir={() => setEmTriagem(linha)} {...props} />
            ))}
          </ul>
        </div>
      </Janela>
      <TriagemDaLinha linha={emTriagem} lote={lote} aoFechar={() => setEmTriagem(null)} {...props} />
    </>
  )
}
