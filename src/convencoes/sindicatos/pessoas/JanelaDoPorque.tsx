/*
 * Explains one person's result in blocks: the verdict, the main key and each optional rule,
 * pairing the switch's name with its money text and the reasons behind it. Blocks with nothing to
 * say are dropped before rendering, so a rule that does not touch this person leaves no empty
 * heading. The choice for the post closes the window and hides itself where it does not apply.
 */
import { comInicialMaiuscula } from '@/data/texto/basico'
import { formatarCnpj } from '@/data/texto/documento'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import type { TelaDosSindicatos } from '../useTelaDosSindicatos'
import { EscolhaDoPosto } from './EscolhaDoPosto'
import { INTERRUPTORES } from './interruptores'
import { type LinhaDaPessoa, VEREDITOS } from './linhasDasPessoas'
import { textosDoDinheiro } from './textosDoDinheiro'

/**
 * Falsy phrases are allowed so that blocos can list every candidate; the rendering skips them.
 */
type Frase = string | false | null | undefined

const cnpjOuNenhum = (cnpj: string | null) => (cnpj ? formatarCnpj(cnpj) : 'nenhum')

/**
 * Titles also serve as React keys, so they must differ from one another. A missing comparison
 * contributes an empty list through the optional chaining, which leaves the rule's own text to
 * decide whether its block appears. The key's block always appears, since its phrases are never
 * empty.
 */
function blocos({
  r,
  cnpjHoje,
  cnpjComChave,
  porEmpresa,
  dinheiro,
}: LinhaDaPessoa): [titulo: string, frases: Frase[]][] {
  const textos = textosDoDinheiro(dinheiro)
  const { chave, soma, categoriaPorEmpresa, variosAcordos, abrangencia } = INTERRUPTORES
  return [
    [r.instrumento?.nome ?? VEREDITOS[r.motivo].rotulo, r.porque],
    [
      chave.nome,
      [
        `Sindicato no eSocial — sem a chave: ${cnpjOuNenhum(cnpjHoje)}; com a chave: ${cnpjOuNenhum(cnpjComChave)}`,
        `Dinheiro — ${textos.chave}`,
      ],
    ],
    [soma.nome, [textos.soma, ...(dinheiro.soma?.depois.emVigor?.soma?.porque ?? [])]],
    [categoriaPorEmpresa.nome, [textos.categoriaPorEmpresa, ...(porEmpresa?.com.porque ?? [])]],
    [variosAcordos.nome, [textos.variosAcordos, ...(dinheiro.variosAcordos?.depois.emVigor?.acordos?.porque ?? [])]],
    [abrangencia.nome, [textos.abrangencia, ...(dinheiro.abrangencia?.depois.enquadramento?.porque ?? [])]],
  ]
}

interface Props {
  tela: TelaDosSindicatos
  linha: LinhaDaPessoa
  aoFechar: () => void
}

export const JanelaDoPorque = ({ tela, linha, aoFechar }: Props) => (
  <Janela
    open
    size="lg"
    aoFechar={aoFechar}
    title={linha.nome}
    subtitulo={[linha.cargo, linha.postoNome].filter(Boolean).join(' · ')}
    footer={<BotaoCancelar>Fechar</BotaoCancelar>}
  >
    <div className="flex flex-col gap-5">
      {blocos(linha)
        .filter(([, frases]) => frases.some(Boolean))
        .map(([titulo, frases]) => (
          <BlocoDaJanela key={titulo} titulo={titulo}>
            <ul className="list-disc space-y-1 pl-5 text-sm text-slate-700">
              {frases.map((frase, i) => frase && <li key={i}>{comInicialMaiuscula(frase)}</li>)}
            </ul>
          </BlocoDaJanela>
        ))}
      <EscolhaDoPosto tela={tela} linha={linha} />
    </div>
  </Janela>
)
