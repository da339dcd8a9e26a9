/*
 * Shows one nota as a card: its name and situation, the rejection, the notices, the summary, a
 * short history and the action buttons. The card gets the whole list of notas besides its own,
 * because duplicates, the nota in force and the number of a replaced nota can only be found by
 * looking at the others. Everything is derived on each render; the card keeps no state.
 */
import { dataHoraBrAs } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { AcoesDaNota, type PropsDaNota } from './AcoesDaNota'
import { divergenciasDaNota } from './divergenciasDaNota'
import { ResumoDaNota } from './ResumoDaNota'
import { notaViva } from './regrasDaNota'
import { SeloDaSituacaoDaNota } from './SeloDaSituacaoDaNota'
import { notaConta } from './situacaoDaNota'

export function CartaoDaNota(props: PropsDaNota) {
  const { nota, fatura, notas } = props
  const { motivoRejeicao, cancelamento, substituicao } = nota
  // Only notas of the same ambiente are passed as relevant, so a test nota and a real one are
  // judged separately.
  const { viva, duplicadas } = notaViva(notas, nota.ambiente)
  // Until numeroNfse exists the card goes by its DPS number, and the same text labels the article.
  const nome = nota.numeroNfse ? `NFS-e nº ${nota.numeroNfse}` : `DPS nº ${nota.numeroDps}`
  // Conditions that fail leave false, undefined or an empty string in the array, and the filter at
  // the end removes them. Divergences from the fatura are listed only when this nota is the very
  // object notaViva returned, so nota must come from the notas array itself, not from a copy.
  const avisos = [
    duplicadas.includes(nota) && 'Esta fatura tem outra nota valendo: esta é uma duplicata. Cancele uma das duas.',
    nota.ultimaFalha && `${nota.ultimaFalha} O sistema tenta de novo a cada 10 minutos.`,
    cancelamento?.recusa && `Cancelamento recusado: ${cancelamento.recusa.codigo} — ${cancelamento.recusa.texto}`,
    ...(nota.alertas ?? []),
    ...(nota === viva ? divergenciasDaNota(fatura, nota).map(({ texto }) => texto) : []),
  ].filter(aviso => typeof aviso === 'string' && aviso)
  // The creation date gives way to the authorisation date once there is one. A replaced nota
  // absent from notas shows as "?". The lines double as React keys below.
  const historia = [
    nota.autorizadaEm
      ? `Autorizada em ${dataHoraBrAs(nota.autorizadaEm)}.`
      : `Criada em ${dataHoraBrAs(nota.criadaEm)}.`,
    substituicao &&
      `Substitui a nº ${notas.find(({ id }) => id === nota.substitui)?.numeroNfse ?? '?'}: ${substituicao.motivo}`,
    cancelamento &&
      `Cancelamento pedido por ${cancelamento.por} em ${dataHoraBrAs(cancelamento.em)}: ${cancelamento.motivo}`,
    nota.chaveAcesso && `Chave de acesso ${nota.chaveAcesso}`,
  ].filter(Boolean)
  return (
    <article aria-label={nome} className="flex flex-col gap-3 rounded-lg border border-slate-200 p-3">
      <header className="flex flex-wrap items-center justify-between gap-2">
        <b className="text-sm font-semibold">{nome}</b>
        <SeloDaSituacaoDaNota {...nota} />
      </header>
      {motivoRejeicao && <Aviso gravidade="impede">{`${motivoRejeicao.codigo} — ${motivoRejeicao.texto}`}</Aviso>}
      {avisos.map((aviso, i) => (
        <Aviso key={i}>{aviso}</Aviso>
      ))}
      {notaConta(nota) && <ResumoDaNota {...nota} />}
      <div className="space-y-0.5 text-xs wrap-anywhere text-slate-600">
        {historia.map(linha => (
          <p key={linha}>{linha}</p>
        ))}
      </div>
      <AcoesDaNota {...props} />
    </article>
  )
}
