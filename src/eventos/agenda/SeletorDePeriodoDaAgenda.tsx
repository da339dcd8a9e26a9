import { X } from 'lucide-react'
import type { Dia } from '@/data/calendario/dias'
import { juntarClasses } from '@/data/texto/basico'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import {
  ATALHOS_DE_DIAS_DOS_EVENTOS,
  atalhoDoPeriodoDosEventos,
  normalizarPeriodoDosEventos,
  type PeriodoDosEventos,
  periodoDeUltimosDias,
  rotuloDoPeriodoDosEventos,
} from '../noite/periodo'

interface Props {
  valor: PeriodoDosEventos
  onChange: (periodo: PeriodoDosEventos) => void
  hoje: Dia
  /** Sem a segunda data, mostra também o que ainda vem. */
  futuroAberto?: boolean
  rotulo?: string
  carregando?: boolean
  total?: number
  unidade?: readonly [string, string]
}

export function SeletorDePeriodoDaAgenda({
  valor,
  onChange,
  hoje,
  futuroAberto = false,
  rotulo = 'Período',
  carregando,
  total,
  unidade = ['item', 'itens'],
}: Props) {
  const periodo = normalizarPeriodoDosEventos(valor)
  const atalho = atalhoDoPeriodoDosEventos(periodo, hoje, futuroAberto)
  return (
    <div data-sem-aviso className="flex min-w-0 flex-col gap-2">
      <div className="flex flex-wrap items-end gap-x-4 gap-y-2">
        {/* biome-ignore lint/a11y/useSemanticElements: um fieldset traria a moldura e a legenda do navegador. */}
        <div role="group" aria-label={rotulo} className="flex flex-wrap gap-1.5">
          {ATALHOS_DE_DIAS_DOS_EVENTOS.map(dias => (
            <button
              key={dias}
              type="button"
              aria-pressed={atalho === dias}
              onClick={() => onChange(periodoDeUltimosDias(hoje, dias, futuroAberto))}
              className={juntarClasses(
                'alvo rounded-md border px-2.5 text-sm whitespace-nowrap',
                atalho === dias
                  ? 'border-marca-500 bg-marca-50 font-medium text-marca-800'
                  : 'border-slate-300 bg-white text-slate-700 hover:bg-slate-50',
              )}
            >
              {dias} dias
            </button>
          ))}
        </div>
        <CampoForm label="De" className="w-38">
          <CampoData value={periodo.de} max={periodo.ate || undefined} onChange={de => onChange({ ...periodo, de })} />
        </CampoForm>
        <div className="flex items-end gap-1">
          <CampoForm label={futuroAberto && !periodo.ate ? 'Até (em diante)' : 'Até'} className="w-38">
            <CampoData
              value={periodo.ate}
              min={periodo.de || undefined}
              onChange={ate => onChange({ ...periodo, ate })}
            />
          </CampoForm>
          {futuroAberto && periodo.ate && (
            <BotaoIcone
              title="Tirar o limite: mostrar daqui em diante"
              onClick={() => onChange({ ...periodo, ate: '' })}
            >
              <X aria-hidden size={16} />
            </BotaoIcone>
          )}
        </div>
      </div>
      <p role="status" className="text-sm text-slate-600">
        Mostrando {rotuloDoPeriodoDosEventos(periodo)}
        {carregando ? ' · carregando…' : total !== undefined && ` · ${total} ${total === 1 ? unidade[0] : unidade[1]}`}
      </p>
    </div>
  )
}
