/*
 * Edits the absence rule of a contract: a clause plus, for each kind of absence, what happens to
 * each benefit voucher. The rule belongs to the caller, so each action builds a new object and
 * passes it to mudar, and the screen follows when regra comes back changed. A null regra means
 * there is no rule, and only the button to add one is drawn.
 */
import type { ReactNode } from 'react'
import { ESTADOS_NA_AUSENCIA, resumoDaRegraDeAusencia } from '@/beneficios/perfis/perfilDoPosto'
import { ROTULOS_DAS_AUSENCIAS, VALES } from '@/beneficios/politica/ausencias'
import type { ExcecaoDeAusencia, MotivoDeAusencia } from '@/beneficios/tipos'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoAdicionar, BotaoRemover, CartaoDeLinha, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'

/**
 * Default wording, which a caller can replace through textos to use the same editor for a rule
 * that is not the contract's.
 */
const DO_CONTRATO = { incluir: 'Regra do contrato', clausula: 'Cláusula do contrato', herda: 'Como na convenção' }

interface Props {
  regra: ExcecaoDeAusencia | null
  erro?: ReactNode
  mudar: (regra: ExcecaoDeAusencia | null) => void
  textos?: typeof DO_CONTRATO
}

const MOTIVOS = Object.keys(ROTULOS_DAS_AUSENCIAS) as MotivoDeAusencia[]

export function DescontoPeloContrato({ regra, erro, mudar, textos = DO_CONTRATO }: Props) {
  // A new rule starts with no absences and an empty clause, which is already different from null
  // and opens the editor.
  if (!regra)
    return <BotaoAdicionar onClick={() => mudar({ motivos: {}, clausula: '' })}>{textos.incluir}</BotaoAdicionar>
  const motivos = regra.motivos ?? {}
  // Removing passes undefined, which leaves the key in the object, so presence is tested by
  // truthiness and not by key. An empty object is truthy: a kind of absence just added gets its
  // card before any voucher is set.
  const comO = (motivo: string, vales: object | undefined) =>
    mudar({ ...regra, motivos: { ...motivos, [motivo]: vales } })
  return (
    <>
      <div className="flex items-end gap-2">
        <CampoForm label={textos.clausula} required error={erro} className="flex-1">
          <CampoTexto value={regra.clausula ?? ''} aoMudar={clausula => mudar({ ...regra, clausula })} />
        </CampoForm>
        <BotaoRemover rotulo="Tirar a regra" onClick={() => mudar(null)} />
      </div>
      {MOTIVOS.filter(motivo => motivos[motivo]).map(motivo => (
        <CartaoDeLinha
          key={motivo}
          titulo={`Em dia de ${ROTULOS_DAS_AUSENCIAS[motivo]}`}
          acoes={<BotaoRemover rotulo="Tirar" onClick={() => comO(motivo, undefined)} />}
        >
          <div className="flex flex-wrap gap-2">
            {VALES.map(([vale, nome]) => {
              // A voucher with no stored value gives -1 in findIndex, and the maximum turns that
              // into 0, the first state.
              const atual = Math.max(
                0,
                ESTADOS_NA_AUSENCIA.findIndex(({ valor }) => valor === motivos[motivo]?.[vale]),
              )
              // Each tap moves one state ahead and wraps at the end: in a list of three, index 2
              // gives (2 + 1) % 3 = 0.
              const seguinte = ESTADOS_NA_AUSENCIA[(atual + 1) % ESTADOS_NA_AUSENCIA.length]!
              return (
                <Botao
                  key={vale}
                  variante="secundario"
                  className="min-w-36"
                  onClick={() => comO(motivo, { ...motivos[motivo], [vale]: seguinte.valor })}
                >
                  {nome}: {ESTADOS_NA_AUSENCIA[atual]!.palavra}
                </Botao>
              )
            })}
          </div>
        </CartaoDeLinha>
      ))}
      <Selecao
        aria-label="Incluir uma ausência"
        value=""
        aoEscolher={valor => valor && comO(valor, {})}
        vazio="Incluir uma ausência…"
        opcoes={MOTIVOS.filter(motivo => !motivos[motivo]).map(motivo => ({
          id: motivo,
          nome: ROTULOS_DAS_AUSENCIAS[motivo],
        }))}
      />
      <NotaDoFormulario>
        {resumoDaRegraDeAusencia(regra) ?? `Toque em um vale para mudar. Herda = ${textos.herda.toLowerCase()}.`}
      </NotaDoFormulario>
    </>
  )
}
