/*
 * Form pieces shared by the general bands, the specific rules and the simulator. They hold no
 * draft of their own: values come in by props, and each edit goes out through `mudar` as a new
 * list or a partial change. `Escolha` works with strings, so an empty choice travels as '' and the
 * caller turns it into undefined or null.
 */
import { Trash2 } from 'lucide-react'
import { useCollection } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { BotaoAdicionar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import type { Opcoes } from '@/data/ui/listas/opcoes'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { type CriteriosDaAlcada, type FaixaDeAlcada, ordenarFaixas, PAPEIS_DA_ALCADA, validarFaixas } from '../alcadas'

interface PropsDaEscolha {
  rotulo: string
  valor: string | null | undefined
  mudar: (id: string) => void
  opcoes: Opcoes
  vazio?: string
  ordenar?: boolean
}

/**
 * Null and undefined both become '', the value that stands for the empty option.
 */
const Escolha = ({ rotulo, valor, mudar, opcoes, vazio, ordenar }: PropsDaEscolha) => (
  <CampoForm label={rotulo}>
    <Selecao ordenar={ordenar} value={valor ?? ''} aoEscolher={mudar} vazio={vazio} opcoes={opcoes} />
  </CampoForm>
)

const TIPOS = { pagamento: 'Pagamento', compra: 'Compra' }

export function Faixas({ faixas, mudar }: { faixas: FaixaDeAlcada[]; mudar: (faixas: FaixaDeAlcada[]) => void }) {
  const problemas = validarFaixas(faixas)
  // Cards stay in the order they were added, so a band doesn't jump while its ceiling is typed;
  // the sorted copy serves the labels and the next ceiling. A new band doubles the highest one:
  // after R$ 9.000,00 comes R$ 18.000,00, and with no band, or a zero ceiling, R$ 1.000,00.
  const emOrdem = ordenarFaixas(faixas)
  return (
    <div className="flex flex-col gap-3">
      {faixas.map((faixa, i) => {
        // Finds the band just below by object identity, so `ordenarFaixas` must hand back the same
        // objects. With R$ 9.000,00 typed above R$ 1.000,00, the first card reads "De R$ 1.000,00
        // até". The lowest band looks up index -1, gets undefined and reads "Até".
        const anterior = emOrdem[emOrdem.indexOf(faixa) - 1]
        // `indice` refers to the list as received, not to the sorted copy.
        const erros = problemas.filter(({ indice }) => indice === i)
        // `with` copies the list and leaves the draft's array untouched.
        const trocar = (mudanca: Partial<FaixaDeAlcada>) => mudar(faixas.with(i, { ...faixa, ...mudanca }))
        return (
          <fieldset
            key={i}
            aria-label={`Faixa ${i + 1}`}
            className={`grid min-w-0 items-end gap-3 rounded-md border p-3 sm:grid-cols-[1fr_1fr_1fr_auto] ${erros.length ? 'border-red-300' : 'border-slate-200'}`}
          >
            <CampoForm label={anterior ? `De ${formatarCentavos(anterior.ateCentavos)} até` : 'Até'}>
              <CampoDinheiro valueCents={faixa.ateCentavos} aoMudar={ateCentavos => trocar({ ateCentavos })} />
            </CampoForm>
            <Escolha
              rotulo="Quem libera"
              opcoes={PAPEIS_DA_ALCADA}
              valor={faixa.papel}
              mudar={papel => trocar({ papel })}
            />
            <Escolha
              rotulo="2º nível (opcional)"
              vazio="Só um nível"
              opcoes={PAPEIS_DA_ALCADA}
              valor={faixa.segundoPapel}
              mudar={segundoPapel => trocar({ segundoPapel: segundoPapel || undefined })}
            />
            <BotaoIcone
              title="Tirar esta faixa"
              className="justify-self-end"
              onClick={() => mudar(faixas.toSpliced(i, 1))}
            >
              <Trash2 aria-hidden size={16} />
            </BotaoIcone>
            {erros.map(({ texto }) => (
              <p key={texto} className="col-span-full text-xs text-red-700">
                {texto}
              </p>
            ))}
          </fieldset>
        )
      })}
      <BotaoAdicionar
        onClick={() => mudar([...faixas, { ateCentavos: (emOrdem.at(-1)?.ateCentavos || 500_00) * 2, papel: 'Admin' }])}
      >
        Acrescentar faixa
      </BotaoAdicionar>
    </div>
  )
}

interface PropsDosCriterios {
  valor: CriteriosDaAlcada
  mudar: (mudanca: Partial<CriteriosDaAlcada>) => void
  /** Como se lê cada critério sem escolha; sem isto, a escolha é obrigatória. */
  vazios: Partial<Record<keyof CriteriosDaAlcada, string>>
}

export function Criterios({ valor, mudar, vazios }: PropsDosCriterios) {
  const empresas = useCollection('empresas').data
  const centros = useCollection('centros_custo').data
  // Builds the three props that depend on the criterion's key, so value, empty text and change
  // can't point to different criteria.
  const de = (chave: keyof CriteriosDaAlcada) => ({
    valor: valor[chave],
    vazio: vazios[chave],
    // Stored as null, not '', because null is how a criterion without a choice is held.
    mudar: (id: string) => mudar({ [chave]: id || null }),
  })
  return (
    <>
      <Escolha rotulo="Tipo" opcoes={TIPOS} {...de('tipo')} />
      <Escolha rotulo="Empresa" opcoes={empresas} ordenar {...de('empresaId')} />
      <Escolha rotulo="Centro de custo" opcoes={centros} ordenar {...de('centroCustoId')} />
    </>
  )
}
