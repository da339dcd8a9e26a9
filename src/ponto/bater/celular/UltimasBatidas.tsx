/*
 * Lists clockings with their name, person, place, day and hour, leaving out the disregarded ones
 * and marking in red those made away from the post.
 */
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { useNomesDosBotoes } from '../../aparencia/useAparencia'
import { nomesDasBatidas } from '../../frequencia/nomesDasBatidas'
import type { Ponto } from '../../tipos'

export function UltimasBatidas({ titulo, batidas }: { titulo: string; batidas: readonly Ponto[] }) {
  // Names are worked out from the complete list, disregarded clockings included, and looked up by
  // id below. Filtering first would change what the naming has to go on.
  const nomes = nomesDasBatidas(batidas, useNomesDosBotoes())
  // The empty message depends on this filtered list, so it also appears when every clocking was
  // disregarded.
  const valendo = batidas.filter(({ desconsiderada }) => !desconsiderada)
  return (
    <Cartao>
      <CartaoTitulo>{titulo}</CartaoTitulo>
      {!valendo.length && <MensagemVazia message="Nenhuma batida ainda." />}
      <ul className="divide-y divide-slate-100 text-sm">
        {valendo.map(({ id, data, funcionarioNome, geolocalizacao, foraDoLocal }) => (
          <li key={id} className="flex items-center justify-between gap-3 py-2">
            <div className="min-w-0">
              <p className="font-medium">{nomes.get(id)}</p>
              <p className={foraDoLocal ? 'text-xs text-red-700' : 'text-xs text-slate-600'}>
                {[funcionarioNome, geolocalizacao].filter(Boolean).join(' · ')}
              </p>
            </div>
            <p className="shrink-0 tabular-nums">
              <span className="text-slate-600">{diaEMes(data)}</span> <strong>{horaDoInstante(data)}</strong>
            </p>
          </li>
        ))}
      </ul>
    </Cartao>
  )
}
