/*
 * Shows, vehicle by vehicle, who is in the crew, what each one signed out and brought back, and
 * the vehicle's inspections. The mission is the single source: crew members are matched to
 * vehicles by veiculoId, and custody records to crew members by uid. Whether the mission has been
 * delivered decides if the return half appears at all, so that a missing return is not flagged
 * while the crew is still out.
 */
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { quandoFoi } from '../../cliente/tempos'
import { diferencasNaVolta } from '../partidaEVolta'
import type { CautelaDaEscolta, Escolta, TripulanteDaEscolta } from '../tipos'
import { FOTOS_DA_CAUTELA, type FotoDaCautela, ROTULOS_DO_PAPEL } from '../vocabulario'
import { FotoDaMissao } from './FotoDaMissao'

const Falta = ({ children }: { children: string }) => <span className="text-amber-800">{children}</span>

/**
 * The id is encoded because it goes into a query string, where a character such as & would cut it
 * short.
 */
const Vistoria = ({ id, nome }: { id: string; nome: string }) => (
  <LinkDeRota to={`/app/vistoria-frota?vistoria=${encodeURIComponent(id)}`}>{nome}</LinkDeRota>
)

const resumo = ({ cargas, em }: CautelaDaEscolta) => `${cargas} carga(s) às ${quandoFoi(em)}`

/**
 * Photos follow the order of FOTOS_DA_CAUTELA, not that of the record, and kinds without a photo
 * are skipped. The label carries the moment, which tells the same kind of photo at departure and
 * at return apart.
 */
const Fotos = ({ cautela, quando }: { cautela: CautelaDaEscolta; quando: string }) => (
  <div className="mt-1 flex gap-2">
    {(Object.keys(FOTOS_DA_CAUTELA) as FotoDaCautela[]).map(
      qual =>
        cautela.fotos[qual] && (
          <FotoDaMissao key={qual} caminho={cautela.fotos[qual]} rotulo={`${FOTOS_DA_CAUTELA[qual]} (${quando})`} />
        ),
    )}
  </div>
)

interface PropsDoTripulante {
  tripulante: TripulanteDaEscolta
  escolta: Escolta
  voltou: boolean
}

function Tripulante({ tripulante, escolta, voltou }: PropsDoTripulante) {
  const { uid, nome, papel, armaDesc, coleteDesc } = tripulante
  // Either record may be absent: the member then reads as not having confirmed or, once the
  // mission is delivered, as not having returned the material.
  const saida = escolta.cautelaSaida[uid]
  const volta = escolta.cautelaVolta[uid]
  // The comparison covers the whole crew, so it is narrowed to this member by uid.
  const diferencas = diferencasNaVolta(escolta).filter(diferenca => diferenca.uid === uid)
  return (
    <li className="py-2 text-sm text-slate-700">
      <p className="font-medium text-slate-900">
        {nome} · {ROTULOS_DO_PAPEL[papel]}
      </p>
      <p>
        {armaDesc || 'sem arma'} · {coleteDesc || 'sem colete'}
      </p>
      <p>
        Saída: {saida ? resumo(saida) : <Falta>não confirmou</Falta>}
        {voltou && <> · Volta: {volta ? resumo(volta) : <Falta>não devolveu</Falta>}</>}
      </p>
      {saida && (
        <>
          {saida.pessoa && <p>Entregue por {saida.pessoa}</p>}
          <Fotos cautela={saida} quando="saída" />
        </>
      )}
      {voltou && volta && (
        <>
          <p>
            Recebido de volta por {volta.pessoa || '—'}
            {volta.integra && ' · íntegro'}
          </p>
          {volta.integra === false && (
            <p className="font-medium text-red-700">Voltou com avaria: {volta.avaria || 'sem descrição'}</p>
          )}
          {diferencas.map(({ texto }) => (
            <p key={texto} className="font-medium text-red-700">
              {texto}
            </p>
          ))}
          <Fotos cautela={volta} quando="volta" />
        </>
      )}
    </li>
  )
}

export function GuarnicaoDaMissao({ escolta }: { escolta: Escolta }) {
  const { viaturas, equipe, vistorias, status } = escolta
  // Delivery is enough: returns are expected from then on, before the mission is closed.
  const voltou = status === 'entregue' || status === 'encerrada'
  return (
    <div className="flex flex-col gap-4">
      {viaturas.map(({ veiculoId, placa, nome }) => {
        // A vehicle with no inspections has no entry; the empty object leaves both ids undefined,
        // and the notices below take over.
        const { retiradaId, devolucaoId } = vistorias[veiculoId] ?? {}
        return (
          <section key={veiculoId}>
            <h4 className="font-medium text-slate-900">{[placa, nome].filter(Boolean).join(' · ')}</h4>
            <p className="flex flex-wrap gap-x-4 text-sm">
              {retiradaId ? (
                <Vistoria id={retiradaId} nome="Vistoria de retirada" />
              ) : (
                <Falta>sem vistoria de retirada</Falta>
              )}
              {devolucaoId && <Vistoria id={devolucaoId} nome="Vistoria de devolução" />}
              {!devolucaoId && voltou && <Falta>sem vistoria de devolução</Falta>}
            </p>
            <ul className="divide-y divide-slate-200">
              {equipe
                .filter(tripulante => tripulante.veiculoId === veiculoId)
                .map(tripulante => (
                  <Tripulante
                    key={tripulante.funcionarioId}
                    tripulante={tripulante}
                    escolta={escolta}
                    voltou={voltou}
                  />
                ))}
            </ul>
          </section>
        )
      })}
    </div>
  )
}
