/*
 * Shows one line naming who answers for the fleet, plus how many cars carry a list of their own.
 * Both come straight from the props, with no reading or state here, and the link to change them is
 * drawn for admins.
 */
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import type { ConfigDaFrota, Veiculo } from '../tipos'

interface Props {
  config: ConfigDaFrota
  frota: readonly Veiculo[]
  ehAdmin: boolean
}

export function ResponsaveisDaFrota({ config: { recebedores, recebedoresUids }, frota, ehAdmin }: Props) {
  // The uid list decides who counts and `recebedores` only supplies the name. A person without a
  // name or off the list is dropped, and if nobody remains the empty join gives way to the
  // fallback text.
  const nomes = recebedores.filter(({ uid, nome }) => nome && recebedoresUids.includes(uid)).map(({ nome }) => nome)
  const comOsSeus = frota.filter(veiculo => veiculo.recebedoresUids.length > 0).length
  return (
    <p className="text-sm text-slate-600">
      <b className="font-semibold text-slate-800">Responsáveis pela frota</b> (confirmam a saída e dão baixa na volta):{' '}
      {nomes.join(', ') || 'qualquer Admin ou Operacional'}
      {comOsSeus > 0 && ` · ${comOsSeus} carro${comOsSeus === 1 ? ' tem' : 's têm'} responsáveis próprios`}.{' '}
      {ehAdmin && <LinkDeRota to="/app/frota?aba=recebem">Escolher responsáveis</LinkDeRota>}
    </p>
  )
}
