/*
 * Shows the holidays of each place and collects the ones to be copied into the company's own
 * agenda. The ticks live in the outer component and pass down through each place to its rows, so
 * one button serves all places. Nothing ticked goes out until that button calls aoIncluir; the
 * ticks are then cleared, which also takes the button away.
 */
import { useState } from 'react'
import type { FeriadoDoCatalogo } from '@/data/calendario/catalogoDeFeriados'
import { diaEMes } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { corDoTexto, Selo } from '@/data/ui/avisos/Selo'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Botao } from '@/data/ui/pagina/Botao'
import {
  type agendaDeFeriadosPorLugar,
  chaveDoLugar,
  type GrupoDaAgenda,
  type LinhaDaAgenda,
} from '../agendaDeFeriados'

function situacaoDa({ situacao, f }: LinhaDaAgenda): string {
  if (situacao === 'vale') return 'Vale sozinho'
  if (situacao === 'na-agenda') return 'Na sua agenda (você incluiu)'
  // A reason written in naoIncluir wins over the general one for a moved holiday; with neither,
  // the sentence about the screen is left out. With only mover set, the text ends in 'Não dá para
  // incluir pela tela: a lei muda o dia da folga.'
  const impedimento = f.naoIncluir ?? (f.mover && 'a lei muda o dia da folga')
  return `A confirmar — não entra em conta. ${f.pendencia ?? ''}${impedimento ? ` Não dá para incluir pela tela: ${impedimento}.` : ''}`
}

/**
 * Ticks are compared by object identity, so the entries must be the very objects found in the
 * rows, not copies. If two places list the same object, a tick in one shows in both and counts
 * once.
 */
interface Selecao {
  marcados: readonly FeriadoDoCatalogo[]
  marcar: (marcados: readonly FeriadoDoCatalogo[]) => void
}

function Feriado({ linha, marcados, marcar }: Selecao & { linha: LinhaDaAgenda }) {
  const { f, dia, transferidoDe, situacao, incluivel } = linha
  return (
    <li className="grid gap-x-6 gap-y-0.5 px-3 py-2 text-sm md:grid-cols-2">
      <div className="min-w-0 text-slate-600">
        <span className="font-medium text-slate-900 tabular-nums">
          {diaEMes(dia)} {f.nome}
        </span>{' '}
        · {f.municipio ? 'municipal' : 'estadual'}
        {transferidoDe && ` · a lei passa a folga de ${diaEMes(transferidoDe)} para este dia`}
        <p className="text-xs">
          {f.lei}{' '}
          {f.fonteUrl && (
            <a href={f.fonteUrl} target="_blank" rel="noreferrer" className="text-marca-700 underline">
              fonte
            </a>
          )}
        </p>
      </div>
      <div className="min-w-0">
        <p className={`text-xs leading-5 ${corDoTexto[situacao === 'a-confirmar' ? 'atencao' : 'ok']}`}>
          {situacaoDa(linha)}
        </p>
        {incluivel && (
          <LinhaDeMarcar
            checked={marcados.includes(f)}
            aoMudar={sim => marcar(sim ? [...marcados, f] : marcados.filter(outro => outro !== f))}
          >
            Incluir na minha agenda
          </LinhaDeMarcar>
        )}
      </div>
    </li>
  )
}

/**
 * What is left after grupo and aberto is the selection, handed on to the rows untouched.
 */
function Lugar({
  grupo: { lugar, ehCapital, linhas },
  aberto,
  ...selecao
}: Selecao & { grupo: GrupoDaAgenda; aberto: boolean }) {
  const pendentes = linhas.filter(({ situacao }) => situacao === 'a-confirmar').length
  // A condition that fails leaves a falsy entry, filtered out before joining: a default place that
  // is not a capital reads 'praça padrão' and then its posts.
  const detalhes = [ehCapital && 'capital', lugar.padrao && 'praça padrão', pluralizar(lugar.postos, 'posto', 'postos')]
  return (
    <details open={aberto} className="rounded-lg border border-slate-200">
      <summary className="cursor-pointer rounded-lg bg-slate-50 px-3 py-2.5 text-sm text-slate-600">
        <span className="font-medium text-slate-900">
          {lugar.municipio}/{lugar.uf}
        </span>{' '}
        · {detalhes.filter(Boolean).join(' · ')} {pendentes > 0 && <Selo tom="atencao">{pendentes} a confirmar</Selo>}
      </summary>
      <ul className="divide-y divide-slate-100 border-t border-slate-200">
        {linhas.map(linha => (
          <Feriado key={`${linha.dia} ${linha.f.nome} ${linha.f.municipio}`} linha={linha} {...selecao} />
        ))}
        {!linhas.some(({ f }) => f.municipio) && (
          <li className="px-3 py-2 text-sm text-slate-600">
            O catálogo não tem os feriados deste município: inclua-os na sua agenda, abaixo.
          </li>
        )}
      </ul>
    </details>
  )
}

interface Props {
  agenda: ReturnType<typeof agendaDeFeriadosPorLugar>
  aoIncluir: (feriados: readonly FeriadoDoCatalogo[]) => void
}

export function AgendaDosLugares({ agenda: { grupos }, aoIncluir }: Props) {
  const [marcados, marcar] = useState<readonly FeriadoDoCatalogo[]>([])
  // This early return has to stay below the hook, since React needs the same hooks on each render.
  if (!grupos.length)
    return (
      <NotaDoFormulario>
        Nenhum posto diz onde fica: escolha a praça padrão, acima. Até lá só contam os feriados nacionais.
      </NotaDoFormulario>
    )
  // With up to three places all start open; with four or more, only the first does.
  return (
    <>
      {grupos.map((grupo, i) => (
        <Lugar
          key={chaveDoLugar(grupo.lugar)}
          grupo={grupo}
          aberto={grupos.length <= 3 || i === 0}
          marcados={marcados}
          marcar={marcar}
        />
      ))}
      {marcados.length > 0 && (
        <Botao
          variante="secundario"
          className="sticky bottom-3 self-start"
          onClick={() => {
            aoIncluir(marcados)
            // Without this, a second click would hand over the same holidays again.
            marcar([])
          }}
        >
          Incluir {pluralizar(marcados.length, 'feriado', 'feriados')} na minha agenda
        </Botao>
      )}
    </>
  )
}
