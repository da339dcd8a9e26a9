/*
 * Shows a clock's ID and code beside the address where they are to be typed. One link feeds the
 * visible text, the copy button and the QR code, so the three agree. The QR code carries just that
 * address: the credentials still have to be typed on the tablet.
 */
import { CodigoQr } from '@/data/qr/CodigoQr'
import { enderecoNoSite } from '@/data/texto/site'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { avisoDoEnderecoLocal } from '@/sessao/ajustes'
import type { DispositivoPareado } from '../../tipos'
import { BotaoCopiarLink } from '../BotaoCopiarLink'

/**
 * `||` rather than `??`, so an empty string shows the dash as well as a missing value.
 * `select-all` makes one click select the whole value for copying.
 */
const Credencial = ({ nome, valor }: { nome: string; valor?: string }) => (
  <div>
    <dt className="text-xs text-slate-600">{nome}</dt>
    <dd className="font-mono text-xl font-semibold tracking-widest select-all">{valor || '—'}</dd>
  </div>
)

/** O que se digita no tablet, e onde. */
export function CartaoDePareamento({ deviceId, codigo }: Pick<DispositivoPareado, 'deviceId' | 'codigo'>) {
  const link = enderecoNoSite('/parear')
  // A truthy value here adds a warning line under the address; otherwise nothing is drawn.
  const soDaqui = avisoDoEnderecoLocal()
  return (
    <div className="flex items-center justify-between gap-4 rounded-lg border border-slate-200 bg-slate-50 p-4">
      <div className="min-w-0">
        <dl className="flex flex-wrap gap-x-8 gap-y-2">
          <Credencial nome="ID" valor={deviceId} />
          <Credencial nome="Código" valor={codigo} />
        </dl>
        <p className="mt-2 flex items-center gap-1 text-xs text-slate-600">
          <span className="min-w-0 break-words">No tablet, abra {link}</span>
          <BotaoCopiarLink link={link} deQue="pareamento" />
        </p>
        {soDaqui && <AvisoEmLinha>{soDaqui}</AvisoEmLinha>}
        <p className="text-xs text-slate-600">Parear outro tablet desconecta o anterior.</p>
      </div>
      <div className="shrink-0 max-sm:hidden">
        <CodigoQr texto={link} rotulo="QR da tela de pareamento" tamanho={104} />
      </div>
    </div>
  )
}
