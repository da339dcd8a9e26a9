/*
 * Lists, live, the batches waiting for the administrator and lets each be approved or refused.
 * Approval is released only after the content of the batch has been loaded in its card, while
 * refusal needs just a reason. Approving can take more than one round: the server may answer with
 * fields that changed since the import, and the administrator must accept them before the call is
 * repeated. A decided batch leaves the list when its situation stops matching the query.
 */
import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { consultaDaPessoa } from '@/data/leituras/portao'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { pedirConfirmacao, pedirTexto } from '@/data/ui/janelas/perguntas'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { useAuth } from '@/sessao/contexto'
import { useCentralDoAmbiente } from '../../ativar/centralDoAmbiente'
import { useListaAoVivo } from '../../convidar/useListaAoVivo'
import { Lendo } from '../../Girando'
import { AvisoDaCentral, BotaoDaCentral, useAcaoDaCentral } from '../../pecas/acoes'
import { chaveDaMudanca, eLoteDaLinhaDeBase, ligaATrava, MINIMO_DO_MOTIVO } from '../../valores/lote'
import { LOTES, type LoteDoContador, type MudancaDesdeAImportacao } from '../../valores/tipos'
import { decidirLote } from '../chamadas'
import { resumoDaLinhaDeBase, textoDaMudancaDesdeAImportacao } from '../textosDaPrevia'
import { CartaoDoLote } from './CartaoDoLote'

/**
 * Shows one bullet per change and resolves to whether the administrator goes ahead.
 */
const aceitaAsMudancas = (mudancas: MudancaDesdeAImportacao[]) =>
  pedirConfirmacao({
    titulo: 'Estes campos mudaram depois que o contador os importou',
    tom: 'atencao',
    mensagem: mudancas.map(mudanca => `• ${textoDaMudancaDesdeAImportacao(mudanca)}`).join('\n'),
    aviso: 'Aprovando, vale o que está na linha de base. Para manter os valores de agora, recuse: ele importa de novo.',
    confirmar: 'Aprovar mesmo assim',
  })

/** Falso quando o administrador desiste diante do que mudou desde a importação. */
async function aprovarLote(orgId: string, loteId: string, cientes: string[] = []): Promise<boolean> {
  // The first call acknowledges nothing. If it comes back unpublished with two changes, both are
  // shown and, if accepted, the second call carries their two keys. The keys replace the earlier
  // ones instead of adding to them, so what is sent is what was last shown.
  const { situacao, mudancas } = await decidirLote({ orgId, loteId, decisao: 'aprovar', cientes })
  if (situacao === 'publicado') return true
  // The question repeats for as long as the answer is not `publicado`; giving up stops the chain
  // without another call.
  return (await aceitaAsMudancas(mudancas)) && aprovarLote(orgId, loteId, mudancas.map(chaveDaMudanca))
}

function LoteEsperando({ lote }: { lote: LoteDoContador }) {
  const { orgId, marca, empresas, vinculos, podeAgir, motivoDeNaoAgir } = useCentralDoAmbiente()
  const notify = useToast()
  // Belongs to this mounted item. The list key includes `atualizadoEm`, so a batch that was
  // changed mounts again with this back to false and its card closed.
  const [visto, setVisto] = useState(false)
  const { indo, erro, rodar } = useAcaoDaCentral()
  // Prefers whoever sent the batch over whoever wrote it. The person may not be among the links,
  // hence the generic "um contador" in the text.
  const autor = vinculos.find(({ uid }) => uid === (lote.enviadoPorUid ?? lote.autorUid))
  const daLinhaDeBase = eLoteDaLinhaDeBase(lote.id, lote)

  async function aprovar() {
    // Giving up on the changed fields is not an error: the action ends without a toast and the
    // batch remains in the list.
    if (await aprovarLote(orgId, lote.id)) notify('Publicação aprovada.')
  }
  async function recusar() {
    const motivo = await pedirTexto({
      titulo: 'Recusar esta publicação?',
      mensagem: 'Ela volta ao contador como rascunho.',
      confirmar: 'Recusar',
      rotulo: 'Motivo (o contador vai ler)',
      minimo: MINIMO_DO_MOTIVO,
      maximo: 1_000,
    })
    // Null means the question was cancelled, so nothing is sent and the batch keeps waiting.
    if (motivo === null) return
    await decidirLote({ orgId, loteId: lote.id, decisao: 'recusar', motivo })
    notify('Publicação devolvida ao contador.')
  }

  // While one action runs both buttons are disabled, which prevents approving and refusing at
  // once, but only the one pressed shows as busy. Those who cannot act still see the content, with
  // the reason in place of the buttons.
  return (
    <li className="flex flex-col gap-2 py-3 text-sm text-slate-600 first:pt-0 last:pb-0">
      <div>
        <h4 className="font-medium text-slate-900">{lote.titulo}</h4>
        <p>
          Enviada por {autor?.nome || autor?.email || 'um contador'} em {dataHoraBrAs(lote.atualizadoEm)}
          {lote.justificativa && ` · “${lote.justificativa}”`}
        </p>
        {daLinhaDeBase && lote.resumo && <p>Na importação: {resumoDaLinhaDeBase(lote.resumo)}.</p>}
        {ligaATrava(lote, marca) && (
          <p className="text-amber-800">Aprovar liga a trava dos campos fiscais, em todas as empresas do ambiente.</p>
        )}
      </div>
      <CartaoDoLote
        lote={lote}
        empresa={empresas.find(({ id }) => id === lote.empresaId) ?? null}
        aoVer={() => setVisto(true)}
      />
      <AvisoDaCentral tom="erro">{erro}</AvisoDaCentral>
      {!podeAgir && <p>{motivoDeNaoAgir}</p>}
      {podeAgir && (
        <div className="flex flex-wrap items-center gap-2">
          <BotaoDaCentral
            ocupado={indo === 'aprovar'}
            disabled={!visto || !!indo}
            onClick={() => rodar('aprovar', aprovar, 'aprovar a publicação')}
          >
            Aprovar
          </BotaoDaCentral>
          <BotaoDaCentral
            variant="neutral"
            ocupado={indo === 'recusar'}
            disabled={!!indo}
            onClick={() => rodar('recusar', recusar, 'recusar a publicação')}
          >
            Recusar
          </BotaoDaCentral>
          {!visto && 'Veja o que muda antes de aprovar.'}
        </div>
      )}
    </li>
  )
}

export function PublicacoesEsperando() {
  const { ator } = useAuth()
  // The filter is part of the live query, so no separate refresh is needed after a decision.
  // Absent data means still loading, while an empty list means nothing is waiting; the two get
  // different messages below.
  const { dados, erro, tentarDeNovo } = useListaAoVivo<LoteDoContador>(
    () => consultaDaPessoa(ator!, LOTES, onde('situacao', '==', 'aguardando_aprovacao')),
    'ler as publicações que esperam por você',
  )
  return (
    <Cartao>
      <CartaoTitulo>Publicações esperando a sua aprovação</CartaoTitulo>
      {erro && <ErroComTentar mensagem={erro} aoTentar={tentarDeNovo} />}
      {!dados && !erro && <Lendo texto="Carregando…" />}
      {dados?.length === 0 && <p className="text-sm text-slate-600">Nenhuma publicação espera por você.</p>}
      <ul className="divide-y divide-slate-200">
        {/* Devolvido e enviado de novo, o lote é outro: o que se viu dele já não vale. */}
        {dados?.map(lote => (
          <LoteEsperando key={`${lote.id} ${lote.atualizadoEm}`} lote={lote} />
        ))}
      </ul>
    </Cartao>
  )
}
