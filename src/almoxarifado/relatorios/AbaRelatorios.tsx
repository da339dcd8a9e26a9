/*
 * Shows either the catalogue of reports or one open report, and the URL decides which. The
 * relatorio parameter is matched against CATALOGO: a hit opens TelaDoRelatorio, anything else
 * falls back to the list of cards. No choice is held in component state, so a card opens its
 * report by going through irPara with the id.
 */
import { ChevronRight } from 'lucide-react'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import type { PropsDaAbaDoAlmox } from '../pagina/abas'
import { CATALOGO, GRUPOS_DO_CATALOGO } from './catalogo'
import { TelaDoRelatorio } from './TelaDoRelatorio'

export function AbaRelatorios(props: PropsDaAbaDoAlmox) {
  const [endereco] = useParametrosDaUrl()
  // With no relatorio parameter, get returns null, which equals no id, so the catalogue appears;
  // an unknown id ends the same way. On a hit, the whole query string becomes the React key, so a
  // change in it remounts the screen and the starting filters are read again.
  const relatorio = CATALOGO.find(({ id }) => id === endereco.get('relatorio'))
  // Outro endereço é outro relatório, com os filtros dele.
  return relatorio ? (
    <TelaDoRelatorio key={String(endereco)} relatorio={relatorio} {...props} />
  ) : (
    <Catalogo irPara={props.irPara} />
  )
}

/**
 * Cards follow the order of CATALOGO inside each group, and a report shows up only under the group
 * whose nome equals its grupo.
 */
const Catalogo = ({ irPara }: Pick<PropsDaAbaDoAlmox, 'irPara'>) => (
  <div className="flex flex-col gap-6">
    <p className="max-w-prose text-sm text-slate-600">
      Escolha um relatório. Cada um abre com os filtros dele, mostra os totais e a tabela, e sai em planilha (CSV, abre
      direto no Excel) ou em papel com o cabeçalho da empresa (Imprimir / PDF). O que a tela mostra é o que sai.
    </p>
    {GRUPOS_DO_CATALOGO.map(grupo => (
      <section key={grupo.nome} aria-label={grupo.nome}>
        <h2 className="text-sm font-semibold text-slate-900">{grupo.nome}</h2>
        <p className="text-sm text-slate-600">{grupo.apoio}</p>
        <ul className="mt-2 grid gap-3 sm:grid-cols-2 xl:grid-cols-3">
          {CATALOGO.filter(relatorio => relatorio.grupo === grupo.nome).map(({ id, nome, resumo, icone: Icone }) => (
            <li key={id}>
              <button
                type="button"
                onClick={() => irPara('relatorios', { relatorio: id })}
                className="flex size-full items-start gap-3 rounded-lg border border-slate-200 bg-white p-3 text-left shadow-xs transition-colors hover:border-marca-400 hover:bg-marca-50"
              >
                <Icone aria-hidden size={20} className="mt-0.5 shrink-0 text-marca-700" />
                <span className="min-w-0 flex-1">
                  <span className="block text-sm font-medium text-slate-900">{nome}</span>
                  <span className="block text-sm text-slate-600">{resumo}</span>
                </span>
                <ChevronRight aria-hidden size={16} className="mt-1 shrink-0 text-slate-400" />
              </button>
            </li>
          ))}
        </ul>
      </section>
    ))}
  </div>
)
