/*
 * Shows a contract's service orders in a card, with links to the orders screen according to what
 * the signed-in person may do. The parent supplies the orders; this code sorts and cuts them, then
 * shows a deadline label only where a deadline exists.
 */
import { useAgora } from '@/data/calendario/useAgora'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useAuth } from '@/sessao/contexto'
import { abreOrdens, cuidaDasOrdens } from './direitos'
import { EtiquetaDoPrazo, SeloDaOrdem } from './EtiquetaDoPrazo'
import { type OrdemServico, prazoDaOrdem } from './ordemDeServico'

/**
 * The cut comes after the sort: of 15 orders with 3 active, the card keeps those 3 and the 9
 * newest of the rest.
 */
const A_VISTA = 12

/** As que estão em curso primeiro, e depois as mais novas. */
const ordensAVista = (ordens: readonly OrdemServico[]): OrdemServico[] =>
  ordens.toSorted((a, b) => Number(b.ativa) - Number(a.ativa) || b.abertaEm.localeCompare(a.abertaEm)).slice(0, A_VISTA)

export function OrdensDoContrato({ contratoId, ordens }: { contratoId: string; ordens: readonly OrdemServico[] }) {
  const { ator } = useAuth()
  const agora = useAgora()
  // Without this right, or with nobody signed in, titles stay plain text instead of links.
  const abreATela = !!ator && cuidaDasOrdens(ator)
  // The link carries `nova=1` and the contract's id, which the orders screen reads to open its
  // form for this contract.
  const nova = !!ator && abreOrdens(ator) && (
    <LinkDeRota to={`/app/ordens-servico?nova=1&contrato=${contratoId}`}>Nova ordem</LinkDeRota>
  )
  return (
    <Cartao>
      <CartaoTitulo acoes={nova}>Ordens de serviço</CartaoTitulo>
      {ordens.length ? (
        <ul className="divide-y divide-slate-100 text-sm">
          {ordensAVista(ordens).map(ordem => (
            <li key={ordem.id} className="flex items-center justify-between gap-4 py-2">
              <span className="min-w-0 break-words">
                {abreATela ? (
                  <LinkDeRota to={`/app/ordens-servico?os=${ordem.id}`}>{ordem.titulo}</LinkDeRota>
                ) : (
                  ordem.titulo
                )}
                <span className="block text-xs text-slate-600">{ordem.numero}</span>
              </span>
              <span className="flex shrink-0 flex-col items-end gap-1 text-xs">
                <SeloDaOrdem situacao={ordem.situacao} />
                {prazoDaOrdem(ordem, agora).estado !== 'sem-prazo' && <EtiquetaDoPrazo os={ordem} agora={agora} />}
              </span>
            </li>
          ))}
        </ul>
      ) : (
        <p className="text-sm text-slate-600">
          Nenhuma ordem deste contrato. A ordem sai preenchida com local, equipe e passo a passo.
        </p>
      )}
    </Cartao>
  )
}
