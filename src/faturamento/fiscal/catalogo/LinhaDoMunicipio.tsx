/*
 * Draws one municipality's row in the catalogue: its ISS rate, cancellation deadline, rates per
 * item, removal and confirmation. Each edit becomes a partial MunicipioFiscal, which mudar merges
 * into the matching entry before handing edicao.mudar a whole new municipios list. The per-item
 * editor works the same way one level down, building a complete issPorItem map for the row to
 * store. Neither component keeps state of its own: what they show is read from the municipio prop.
 */
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { hoje } from '@/data/calendario/fuso'
import { soDigitos } from '@/data/texto/basico'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoRemover } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Ficha } from '../Ficha'
import { lerItemDaLc116, municipioComUf } from '../municipios'
import type { MunicipioFiscal } from '../tipos'
import { CaixaDeConfirmacao, CampoDePercentual, type ComEdicao } from './campos'
import { aliquotaForaDaFaixa } from './documentoDoCatalogo'

interface Props extends ComEdicao {
  municipio: MunicipioFiscal
}

/**
 * aoMudar receives the complete map, not just the changed item, because the row replaces
 * issPorItem instead of merging it. With { '7.02': 3, '11.02': 2 }, removing '7.02' sends {
 * '11.02': 2 }.
 */
function IssPorItem({ edicao, municipio, aoMudar }: Props & { aoMudar: (porItem: Record<string, number>) => void }) {
  const { issPorItem = {}, issPct, nome } = municipio
  const entradas = Object.entries(issPorItem)
  // A null reading becomes an empty array, which flatMap drops, so a service without a readable
  // item adds no option.
  const doCatalogo = edicao.config.servicos.flatMap(({ itemLc116 }) => lerItemDaLc116(itemLc116) ?? [])
  // The selector dedupes items shared by several services and hides those already in the map, so a
  // choice can't overwrite an existing rate. A new item starts from the general rate: with issPct
  // 5, choosing '11.02' adds '11.02': 5, and with a null issPct it starts at 0. The empty choice
  // is ignored.
  return (
    <div className="flex flex-wrap items-start gap-2">
      {entradas.map(([item, pct]) => (
        <Ficha
          key={item}
          tirar={`Tirar o ISS do item ${item} em ${nome}`}
          aoTirar={() => aoMudar(Object.fromEntries(entradas.filter(([outro]) => outro !== item)))}
        >
          {item}
          <CampoDePercentual
            solto
            edicao={edicao}
            rotulo={`ISS do item ${item} em ${nome}`}
            valor={pct}
            aoMudar={novo => aoMudar({ ...issPorItem, [item]: novo! })}
          />
        </Ficha>
      ))}
      <div className="w-44">
        <Selecao
          aria-label={`Item com outra alíquota em ${nome}`}
          value=""
          aoEscolher={valor => valor && aoMudar({ ...issPorItem, [valor]: issPct ?? 0 })}
          vazio="Acrescentar item…"
          opcoes={[...new Set(doCatalogo)].filter(item => !(item in issPorItem))}
        />
      </div>
    </div>
  )
}

export function LinhaDoMunicipio({ edicao, municipio }: Props) {
  const { municipios } = edicao.config
  const nome = municipioComUf(municipio)
  // The helper returns the offending rate itself, so the comparison is with null: a rate of 0
  // would be lost in a truthiness test. Rates per item count too, not just the general one.
  const foraDaFaixa = aliquotaForaDaFaixa(municipio, hoje(), useFonteDaBase()) !== null
  // Matches by object identity, so municipio must be the very object held in
  // edicao.config.municipios; a copy would match nothing and the edit would vanish silently.
  // Removal below depends on the same identity.
  const mudar = (campos: Partial<MunicipioFiscal>) =>
    edicao.mudar({ municipios: municipios.map(um => (um === municipio ? { ...um, ...campos } : um)) })
  // An emptied deadline is stored as null, meaning unknown, because Number('') would give 0. A
  // typed '0' still stores 0, since the check is on the text and '0' is truthy.
  return (
    <li>
      <fieldset
        aria-label={nome}
        disabled={!edicao.podeEditar}
        className="flex min-w-0 flex-wrap items-start gap-x-4 gap-y-2 py-3"
      >
        <div className="w-full lg:w-48 lg:pt-5">
          <p className="text-sm font-medium text-slate-900">{nome}</p>
          <p className="text-xs text-slate-600 tabular-nums">IBGE {municipio.ibge}</p>
          {foraDaFaixa && <AvisoEmLinha>Alíquota fora da faixa da lei.</AvisoEmLinha>}
        </div>
        <div className="w-24">
          <CampoDePercentual
            aceitaVazio
            edicao={edicao}
            rotulo="ISS (%)"
            valor={municipio.issPct}
            aoMudar={issPct => mudar({ issPct })}
          />
        </div>
        <CampoForm label="Cancela em até (dias)" className="w-40">
          <CampoTexto
            inputMode="numeric"
            placeholder="não sei"
            maxLength={4}
            value={municipio.prazoCancelamentoDias ?? ''}
            onChange={({ target: { value } }) =>
              mudar({ prazoCancelamentoDias: soDigitos(value) ? Number(soDigitos(value)) : null })
            }
          />
        </CampoForm>
        <CampoForm label="Itens com outra alíquota (%)" className="flex-1 basis-48">
          <IssPorItem edicao={edicao} municipio={municipio} aoMudar={issPorItem => mudar({ issPorItem })} />
        </CampoForm>
        <div className="flex items-start lg:pt-5">
          {edicao.podeEditar && (
            <BotaoRemover
              aria-label={`Remover ${nome}`}
              className="max-lg:order-last lg:mr-4"
              onClick={() => edicao.mudar({ municipios: municipios.filter(um => um !== municipio) })}
            />
          )}
          <CaixaDeConfirmacao
            edicao={edicao}
            chave={`municipio:${municipio.ibge}`}
            nome={nome}
            aConfirmar={municipio.aConfirmar}
          />
        </div>
      </fieldset>
    </li>
  )
}
