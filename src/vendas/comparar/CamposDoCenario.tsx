/*
 * Draws the form for the scenario being compared and keeps no state of its own. The values come in
 * through `cenario`, and an edit goes back up through `mudar` as a partial object with just the
 * fields it touches, so the caller stays the single owner. Picking a posto takes a separate route,
 * `escolherPosto`, because it fills many fields at once. Some edits carry a second field along: a
 * new opening pattern clears the excluded scales, and a new company brings its tax regime.
 */
import type { ReactNode } from 'react'
import type { Cargo, Empresa } from '@/cadastro/tipos'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { UFS } from '@/data/endereco/ufs'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { Atalho } from '@/escalas/jornada/Atalho'
import type { Posto } from '@/escalas/tipos'
import { REGIMES_DA_PROPOSTA } from '../precos/parametros'
import { FUNCIONAMENTOS } from './cenarioDoPosto'
import { SEM_CONVENCOES_NA_BIBLIOTECA } from './convencaoNoPreco'
import { type Cenario, escalasDoCenario } from './useComparacao'

/**
 * The keys are the values stored in the scenario, and the page compares against 'desarmado' and
 * 'armado' when it describes it; renaming a key breaks that text, while a label can change freely.
 */
const ARMAMENTOS = { desarmado: 'Desarmado', 'nao-letal': 'Não letal', armado: 'Armado' } as const
/**
 * Numeric percentages serve as keys, but the scenario holds insalubrity as text, with an empty
 * string for none. That is why the selection passes through `String()` before it reaches `mudar`.
 */
const INSALUBRIDADES = { 10: '10%', 20: '20%', 40: '40%' }

interface Props {
  cenario: Cenario
  mudar: (mudanca: Partial<Cenario>) => void
  escolherPosto: (id: string) => void
  postos: readonly Posto[]
  cargos: readonly Cargo[]
  empresas: readonly Empresa[]
  convencoes: readonly ConvencaoDaBiblioteca[]
}

/**
 * Puts two fields side by side in equal columns. `min-w-0` lets a child shrink below its content
 * width; without it a long option could push its column wider than the card.
 */
const DoisCampos = ({ children }: { children: ReactNode }) => (
  <div className="grid grid-cols-2 gap-3 *:min-w-0">{children}</div>
)

export function CamposDoCenario({ cenario, mudar, escolherPosto, postos, cargos, empresas, convencoes }: Props) {
  const escolhidas = escalasDoCenario(cenario)
  // The scenario records the scales left out, not the ones chosen, so an empty text leaves them
  // all in. Toggling removes a listed scale or appends an unlisted one: from '6x1,5x2', clicking
  // 5x2 leaves '6x1', and clicking 4x2 gives '6x1,5x2,4x2'.
  const alternar = (tipo: string) => {
    // Splitting an empty string yields one empty entry, not an empty list. Without the filter, the
    // first exclusion would be stored as ',5x2'.
    const fora = cenario.semEscalas.split(',').filter(Boolean)
    mudar({ semEscalas: (fora.includes(tipo) ? fora.filter(um => um !== tipo) : [...fora, tipo]).join(',') })
  }
  // Works just for boolean fields of the scenario, since it negates the current value and sends it
  // back under the same key. A new on/off field has to be added to this union as well.
  const ligar = (campo: 'periculosidade' | 'feriado' | 'intervalo' | 'inteiras', rotulo: string) => (
    <Atalho marcado={cenario[campo]} onClick={() => mudar({ [campo]: !cenario[campo] })}>
      {rotulo}
    </Atalho>
  )
  // Changing when the posto opens resets `semEscalas`, as the two patterns offer different scales
  // and an old exclusion may name one no longer shown. Choosing a company copies its regime, or an
  // empty one if it has none, yet the regime can still be changed afterwards. The term in months
  // is rounded and never goes below zero: '2.6' becomes 3, '-4' and unreadable text become 0, and
  // 0 appears as a blank field.
  return (
    <section data-sem-aviso aria-label="O cenário" className="cartao flex flex-col gap-3.5">
      <CampoForm
        label="Partir de um posto"
        hint="Traz a função, o horário, o lugar e os adicionais com que foi vendido."
      >
        <Selecao ordenar vazio="Nenhum" opcoes={postos} value={cenario.posto} aoEscolher={escolherPosto} />
      </CampoForm>
      <CampoForm label="Função">
        <Selecao
          vazio="Escolha a função"
          opcoes={cargos.map(({ nome }) => nome)}
          value={cenario.funcao}
          aoEscolher={funcao => mudar({ funcao })}
        />
      </CampoForm>
      <DoisCampos>
        <CampoForm label="Começa às">
          <CampoHora value={cenario.inicio} aoMudar={inicio => mudar({ inicio })} />
        </CampoForm>
        <CampoForm label="Termina às" hint={cenario.inicio === cenario.fim ? '24 horas' : undefined}>
          <CampoHora value={cenario.fim} aoMudar={fim => mudar({ fim })} />
        </CampoForm>
      </DoisCampos>
      <Segmentos
        rotulo="Quando o posto funciona"
        opcoes={FUNCIONAMENTOS}
        valor={cenario.funciona}
        aoMudar={funciona => mudar({ funciona, semEscalas: '' })}
      />
      <GrupoForm label="Escalas">
        <div className="flex flex-wrap gap-2">
          {FUNCIONAMENTOS[cenario.funciona].escalas.map(tipo => (
            <Atalho key={tipo} marcado={escolhidas.includes(tipo)} onClick={() => alternar(tipo)}>
              {tipo}
            </Atalho>
          ))}
        </div>
      </GrupoForm>
      <GrupoForm label="O posto">
        <div className="flex flex-wrap gap-2">
          {ligar('feriado', 'Trabalha nos feriados')}
          {ligar('periculosidade', 'Periculosidade')}
          {ligar('intervalo', 'Intervalo pago')}
          {ligar('inteiras', 'Só pessoas inteiras')}
        </div>
      </GrupoForm>
      <DoisCampos>
        <CampoForm label="Insalubridade">
          <Selecao
            vazio="Não tem"
            opcoes={INSALUBRIDADES}
            value={cenario.insalubridade}
            aoEscolher={insalubridade => mudar({ insalubridade: String(insalubridade) })}
          />
        </CampoForm>
        <CampoForm label="Armamento">
          <Selecao opcoes={ARMAMENTOS} value={cenario.armamento} aoEscolher={armamento => mudar({ armamento })} />
        </CampoForm>
      </DoisCampos>
      <CampoForm label="Vale-transporte por dia" hint="Vazio, vale o dos parâmetros comerciais.">
        <CampoDinheiro valueCents={cenario.vale} aoMudar={vale => mudar({ vale })} />
      </CampoForm>
      <DoisCampos>
        <CampoForm label="UF">
          <Selecao vazio="Qualquer" opcoes={UFS} value={cenario.uf} aoEscolher={uf => mudar({ uf })} />
        </CampoForm>
        <CampoForm label="Município">
          <CampoTexto value={cenario.municipio} aoMudar={municipio => mudar({ municipio })} />
        </CampoForm>
      </DoisCampos>
      <CampoForm label="Empresa que faz a oferta">
        <Selecao
          vazio="Ainda não sei"
          opcoes={empresas}
          value={cenario.empresa}
          aoEscolher={empresa =>
            mudar({ empresa, regime: empresas.find(({ id }) => id === empresa)?.regimeTributario ?? '' })
          }
        />
      </CampoForm>
      <CampoForm label="Regime tributário">
        <Selecao
          vazio="O dos parâmetros comerciais"
          opcoes={REGIMES_DA_PROPOSTA}
          value={cenario.regime}
          aoEscolher={regime => mudar({ regime })}
        />
      </CampoForm>
      <CampoForm label="Convenção" hint={convencoes.length ? undefined : SEM_CONVENCOES_NA_BIBLIOTECA}>
        <Selecao
          vazio="Os salários da empresa"
          opcoes={convencoes}
          value={cenario.convencao}
          aoEscolher={convencao => mudar({ convencao })}
        />
      </CampoForm>
      <DoisCampos>
        <CampoForm label="Contrato a partir de">
          <CampoMes valor={cenario.contrato} aoMudar={contrato => mudar({ contrato })} />
        </CampoForm>
        <CampoForm label="Por quantos meses">
          <CampoTexto
            type="number"
            min={1}
            max={600}
            value={cenario.prazo || ''}
            aoMudar={prazo => mudar({ prazo: Math.max(0, Math.round(Number(prazo)) || 0) })}
          />
        </CampoForm>
      </DoisCampos>
    </section>
  )
}
