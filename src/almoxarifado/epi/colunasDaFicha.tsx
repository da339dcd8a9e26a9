/*
 * Builds the columns of the on-screen delivery table. The factory closes over the item map, the
 * signature drawings and today's date, and each render then receives one delivery row, which it
 * formats itself or hands to one of the small components above the factory. The wording for
 * returns and for face confirmation comes from papeisDeEpi, so the screen and the printed record
 * describe a row alike. A missing CA, size, reason or next exchange shows as a dash.
 */
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import type { Coluna } from '@/data/ui/listas/DataTable'
import { MiniaturaDoItem } from '../itens/MiniaturaDoItem'
import { dataDoAlmox, quantidadeComUnidade } from '../itens/textosDoItem'
import type { LinhaDaFichaDeEpi } from '../saldos/fichaDeEpi'
import { rotuloDoMotivo } from '../saldos/vocabulario'
import type { DesenhoDaAssinatura, ItemDoAlmoxarifado } from '../tiposDoMaterial'
import { devolucaoDaLinha, provaDaLinha } from './papeisDeEpi'

interface ParaAsColunas {
  itensPorId: ReadonlyMap<string, ItemDoAlmoxarifado>
  desenhos: Readonly<Record<string, DesenhoDaAssinatura>>
  hoje: Dia
}

function Certificado({ ca, caValidade, caConsultadoEm, data }: LinhaDaFichaDeEpi) {
  if (!ca) return '—'
  // The certificate is judged on the delivery date, not on today. With validity 2027-01-31, a
  // delivery of 2025-03-10 keeps the plain colour even after that validity has passed. Validity
  // equal to the delivery date still counts as in force.
  const jaVencido = !!caValidade && caValidade < data
  // Stays falsy when there is no validity date, which also keeps the separator below from
  // appearing beside a lone consultation date.
  const validade = caValidade && (
    <span className={jaVencido ? 'text-amber-800' : undefined}>validade {dataDoAlmox(caValidade)}</span>
  )
  return (
    <ComApoio
      apoio={[
        <span key="consulta" className="inline-block min-w-36">
          {validade}
          {validade && caConsultadoEm && ' · '}
          {caConsultadoEm && `consultado em ${dataDoAlmox(caConsultadoEm)}`}
        </span>,
      ]}
    >
      {ca}
    </ComApoio>
  )
}

/**
 * The delay is counted from proximaTroca to the hoje handed in, so the caller's date decides the
 * number of days shown.
 */
function ProximaTroca({ linha, hoje }: { linha: LinhaDaFichaDeEpi; hoje: Dia }) {
  const { proximaTroca, trocaVencida, devolvidoEm, repostoEm } = linha
  if (!proximaTroca) return '—'
  return (
    <span
      className={juntarClasses(
        'inline-block min-w-28 whitespace-normal',
        trocaVencida && 'text-red-700',
        !!(devolvidoEm || repostoEm) && 'text-slate-500',
      )}
    >
      {dataDoAlmox(proximaTroca)}
      {trocaVencida && ` · venceu há ${pluralizar(diasEntre(proximaTroca, hoje), 'dia', 'dias')}`}
    </span>
  )
}

function Assinatura({ linha, desenhos }: { linha: LinhaDaFichaDeEpi } & Pick<ParaAsColunas, 'desenhos'>) {
  const { temAssinatura, assinadoPor, documentoId } = linha
  // Drawings are keyed by document, so rows of the same delivery share one image. A signed row
  // whose drawing is absent falls through to the signer's name.
  const desenho = desenhos[documentoId]?.dataUrl
  if (temAssinatura && desenho)
    return (
      <img
        src={desenho}
        title={assinadoPor ?? undefined}
        alt={`Assinatura de ${assinadoPor}`}
        className="h-8 max-w-20 object-contain"
      />
    )
  if (temAssinatura) return assinadoPor
  // Face confirmation is consulted only after a signature has been ruled out; the amber warning is
  // left for rows with neither.
  return provaDaLinha(linha) ?? <span className="text-amber-800">sem assinatura</span>
}

export const colunasDaFicha = ({ itensPorId, desenhos, hoje }: ParaAsColunas): Coluna<LinhaDaFichaDeEpi>[] => [
  {
    key: 'data',
    header: 'Entrega',
    render: ({ data, numero }) => <ComApoio apoio={[numero]}>{dataDoAlmox(data)}</ComApoio>,
  },
  {
    key: 'item',
    header: 'Item',
    cede: { peso: 1, minimoPx: 160 },
    // The name comes from the delivery row and only the picture from the map, so an item absent
    // from the map still shows its recorded name.
    render: ({ itemId, item }) => (
      <span className="flex min-w-0 items-center gap-2">
        <MiniaturaDoItem item={itensPorId.get(itemId)} tamanho={28} />
        <span className="min-w-0 truncate" title={item}>
          {item}
        </span>
      </span>
    ),
  },
  { key: 'tamanho', header: 'Tam.', render: ({ tamanho }) => tamanho || '—' },
  {
    key: 'quantidade',
    header: 'Quantidade',
    align: 'right',
    render: ({ quantidade, unidade }) => quantidadeComUnidade(quantidade, unidade),
  },
  { key: 'ca', header: 'CA', render: Certificado },
  {
    key: 'motivo',
    header: 'Motivo',
    render: ({ motivo, orientacaoPor }) => (
      <ComApoio apoio={[orientacaoPor && `orientação: ${orientacaoPor}`]}>
        {rotuloDoMotivo('saida', motivo) || '—'}
      </ComApoio>
    ),
  },
  { key: 'troca', header: 'Próxima troca', render: linha => <ProximaTroca linha={linha} hoje={hoje} /> },
  {
    key: 'devolvido',
    header: 'Devolvido',
    // The condition is added in brackets only when some quantity came back, and a return with no
    // recorded condition reads as "bom".
    render: linha =>
      devolucaoDaLinha(linha) + (linha.quantidadeDevolvida ? ` (${linha.estadoNaDevolucao ?? 'bom'})` : ''),
  },
  { key: 'assinatura', header: 'Assinatura', render: linha => <Assinatura linha={linha} desenhos={desenhos} /> },
]
