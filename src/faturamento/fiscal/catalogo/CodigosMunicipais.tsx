/*
 * Edits the map from municipality to municipal code for one service. Existing entries appear as
 * chips with a code field, and a select with a button adds another municipality. Each change sends
 * a whole new map through aoMudar, and the only local state is the municipality picked but not yet
 * added.
 */
import { useState } from 'react'
import { soDigitos } from '@/data/texto/basico'
import { GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { conferirCodigoMunicipal } from '../codigos'
import { Ficha } from '../Ficha'
import { codigoIbge, municipioComUf, municipioPorIbge } from '../municipios'
import type { ServicosFiscais } from '../tipos'

interface Props {
  config: ServicosFiscais
  /**
   * Keyed by IBGE code. A key with an empty string is still an entry and keeps its chip; removing
   * the chip drops the key.
   */
  codigos: Record<string, string>
  aoMudar: (codigos: Record<string, string>) => void
}

export function CodigosMunicipais({ config, codigos, aoMudar }: Props) {
  const [escolhido, setEscolhido] = useState('')
  // IBGE codes are integer-like keys, so JavaScript lists them in ascending order and a new chip
  // may not appear last.
  const entradas = Object.entries(codigos)
  // Leaves out table rows without a usable IBGE code, and municipalities that already have a chip,
  // since adding one again would reset its code to empty.
  const semCodigo = config.municipios.filter(({ ibge }) => codigoIbge(ibge) && !(ibge in codigos))
  function acrescentar() {
    // Starts with an empty code, so the chip appears at once and the number is typed there.
    aoMudar({ ...codigos, [escolhido]: '' })
    setEscolhido('')
  }
  return (
    <GrupoForm
      className="col-span-full"
      label="Código municipal (se o município exigir):"
      hint="É o desdobro de 3 números do município, como o Emissor Nacional o publica. Vazio quer dizer que o município não exige."
    >
      <div className="flex flex-wrap items-start gap-2">
        {!entradas.length && <span className="py-2 pr-2 text-sm text-slate-600">nenhum</span>}
        {entradas.map(([ibge, codigo]) => {
          const municipio = municipioPorIbge(config, ibge)
          // A code may belong to a municipality that is not in the config table. Falling back to
          // its number keeps the entry visible and removable.
          const nome = municipio ? municipioComUf(municipio) : `IBGE ${ibge}`
          // Typing 12a4 stores 124, and a fourth digit is dropped. Whatever
          // conferirCodigoMunicipal returns for the stored code becomes the chip's error.
          return (
            <Ficha
              key={ibge}
              erro={conferirCodigoMunicipal(codigo)}
              tirar={`Tirar o código de ${nome}`}
              aoTirar={() => aoMudar(Object.fromEntries(entradas.filter(([outro]) => outro !== ibge)))}
            >
              {nome}
              <CampoTexto
                aria-label={`Código municipal em ${nome}`}
                inputMode="numeric"
                placeholder="000"
                className="w-16"
                value={codigo}
                aoMudar={texto => aoMudar({ ...codigos, [ibge]: soDigitos(texto).slice(0, 3) })}
              />
            </Ficha>
          )
        })}
        <div className="w-60 max-w-full">
          <Selecao
            aria-label="Município do código"
            value={escolhido}
            aoEscolher={setEscolhido}
            vazio="Acrescentar município…"
            opcoes={semCodigo.map(municipio => ({ id: municipio.ibge, nome: municipioComUf(municipio) }))}
          />
        </div>
        <Botao variante="secundario" disabled={!escolhido} onClick={acrescentar}>
          acrescentar
        </Botao>
      </div>
    </GrupoForm>
  )
}
