/*
 * Presents one certificate as a list of labelled facts, with its status badge, its duration and a
 * viewer for the attachments. The facts are gathered into an object whose empty entries are
 * removed before rendering, so each certificate shows only what it has. Health data comes in a
 * separate optional prop, and without it the diagnosis and the place of care are left out. The
 * badge and the duration text are exported for use elsewhere, such as in the table of
 * certificates.
 */
import { Paperclip } from 'lucide-react'
import { useState } from 'react'
import { exibicaoDoMedico } from '@/afastamentos/atestado'
import type { SaudeDaAusencia } from '@/afastamentos/tipos'
import { VisualizadorDeAnexo } from '@/data/arquivos/VisualizadorDeAnexo'
import { dataHoraBrAs, diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { Botao } from '@/data/ui/pagina/Botao'
import { descricaoDoCid } from '../cid/cid10'
import { useTabelaCid10 } from '../cid/useTabelaCid10'
import {
  type GrupoDeAtestado,
  HORAS_PARA_ENTREGAR,
  periodoDoAtestado,
  prazoDeEntregaDoAtestado,
  SITUACOES_DO_ATESTADO,
} from './grupoDeAtestado'

const TONS: Record<GrupoDeAtestado['situacao'], Tom> = { recebido: 'atencao', aceito: 'ok', recusado: 'grave' }

export const SeloDoAtestado = ({ situacao }: Pick<GrupoDeAtestado, 'situacao'>) => (
  <Selo tom={TONS[situacao]}>{SITUACOES_DO_ATESTADO[situacao] ?? situacao}</Selo>
)

/**
 * A certificate with hours shows its range, for example 08:00 às 10:00; without hours, the number
 * of days is used.
 */
export const duracaoDoAtestado = ({ horas, dias }: GrupoDeAtestado): string =>
  horas ? `${horas.de} às ${horas.ate}` : pluralizar(dias, 'dia', 'dias')

/**
 * It is a component of its own so that the table hook runs only when there is a code to show.
 * Until the table is available the code appears alone, and the description joins it afterwards.
 */
function Diagnostico({ cid }: { cid: string }) {
  const { tabela } = useTabelaCid10()
  return [cid, tabela && descricaoDoCid(tabela, cid)].filter(Boolean).join(' — ')
}

export function DadosDoAtestado({ atestado, saude }: { atestado: GrupoDeAtestado; saude?: SaudeDaAusencia }) {
  const [anexo, setAnexo] = useState<string | null>(null)
  const { anexos, situacaoPorNome, situacaoEm } = atestado
  const { limite } = prazoDeEntregaDoAtestado(atestado, HORAS_PARA_ENTREGAR)
  // The order of the keys is the order on screen, and each key serves as both label and React key.
  // The final filter drops false, undefined and empty text; the paper's issue date falls back to a
  // dash precisely so that its row survives.
  const dados = Object.entries({
    Período: `${periodoDoAtestado(atestado)} · ${duracaoDoAtestado(atestado)}`,
    Situação: <SeloDoAtestado situacao={atestado.situacao} />,
    'Decidido por': [situacaoPorNome, situacaoEm && dataHoraBrAs(situacaoEm)].filter(Boolean).join(', em '),
    'Motivo da recusa': atestado.situacao === 'recusado' && atestado.recusaMotivo,
    'Emissão do papel': diaBr(atestado.emitidoEm) || '—',
    'Entregue em': `${dataHoraBrAs(atestado.entregueEm)} (prazo: ${diaBr(limite)})`,
    CID: saude?.cid && <Diagnostico cid={saude.cid} />,
    Profissional: exibicaoDoMedico(saude?.medico),
    'Local do atendimento': saude?.local?.nome,
    'Registrado por': atestado.registradoPor,
    Observação: atestado.observacao,
    Comprovante: anexos.length > 0 && (
      <span className="flex flex-wrap gap-2">
        {anexos.map((url, i) => (
          <Botao
            key={url}
            variante="escritorio"
            icone={<Paperclip aria-hidden size={14} />}
            onClick={() => setAnexo(url)}
          >
            Ver o anexo{anexos.length > 1 && ` ${i + 1}`}
          </Botao>
        ))}
      </span>
    ),
  }).filter(([, valor]) => valor)
  return (
    <>
      <dl className="grid gap-x-6 gap-y-3 text-sm sm:grid-cols-2">
        {dados.map(([nome, valor]) => (
          <div key={nome} className="min-w-0">
            <dt className="text-xs text-slate-600">{nome}</dt>
            <dd className="mt-0.5 break-words text-slate-900">{valor}</dd>
          </div>
        ))}
      </dl>
      <VisualizadorDeAnexo url={anexo} titulo="Comprovante" aoFechar={() => setAnexo(null)} />
    </>
  )
}
