/*
 * Records which operators have accepted a first order from this company, in the section of a
 * single operator or in a folded list of all VR and VA suppliers. Both go through the same switch,
 * which stores a mark with date and author under the layout's key in homologado, and both read it
 * back through marcaDe. Turning the switch off writes null under that key.
 */
import { BadgeCheck } from 'lucide-react'
import type { ComponentProps } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { Selo } from '@/data/ui/avisos/Selo'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario, LARGURA_LARGA } from '@/data/ui/formulario/secoes'
import { useAuth } from '@/sessao/contexto'
import { pendenciasDeHomologacao } from '../dadosDaEmpresa'
import { ROTULOS_DOS_ESTADOS } from '../estadoDaOperadora'
import { OPERADORAS_VR_VA } from '../fornecedoras'
import { CANAL_DA_PLANILHA, CANAL_DO_ARQUIVO, OPERADORAS } from '../operadoras'
import type { CodigoDaOperadora, DadosDaOperadora, MarcaDoTeste } from '../tipos'
import type { EdicaoDosDados } from './edicao'
import { Secao } from './Secao'

const quandoEQuem = ({ em, porNome }: MarcaDoTeste): string => `em ${diaBr(em)}${porNome ? ` por ${porNome}` : ''}`

/**
 * A mark counts only when it has a date. A null mark, a missing key and a mark with an empty em
 * all come out as null, so callers have a single case to test.
 */
function marcaDe({ homologado }: DadosDaOperadora, layout: string): MarcaDoTeste | null {
  const marca = homologado?.[layout]
  return marca?.em ? marca : null
}

/**
 * The checked state and its handler are left out because the switch derives both from the record.
 */
type PropsDaChave = EdicaoDosDados & { layout: string } & Omit<
    ComponentProps<typeof LinhaDeMarcar>,
    'checked' | 'aoMudar'
  >

/**
 * The patch carries just this layout's key, so keeping the marks of the other layouts rests on
 * mudar merging homologado instead of replacing it. The remaining props are spread first, so a
 * caller cannot override the role.
 */
function ChaveDoTeste({ layout, proprios, mudar, ...resto }: PropsDaChave) {
  const { ator } = useAuth()
  return (
    <LinhaDeMarcar
      {...resto}
      role="switch"
      checked={marcaDe(proprios, layout) !== null}
      aoMudar={aceito =>
        mudar({ homologado: { [layout]: aceito ? { em: agoraEmISO(), porNome: ator?.nome || null } : null } })
      }
    />
  )
}

/**
 * The mark comes from the company's own record, while the pending items are worked out from the
 * effective data.
 */
export function TesteDaOperadora({
  layout,
  efetivos,
  ...edicao
}: EdicaoDosDados & { layout: CodigoDaOperadora; efetivos: DadosDaOperadora }) {
  const marca = marcaDe(edicao.proprios, layout)
  return (
    <Secao
      Icone={BadgeCheck}
      titulo="Pedido-teste"
      frase="Mande primeiro um pedido pequeno e veja se a operadora o aceita."
    >
      <ChaveDoTeste
        {...edicao}
        layout={layout}
        detalhe={marca ? `Marcado ${quandoEQuem(marca)}.` : 'Marque depois que a operadora aceitar o primeiro pedido.'}
      >
        {OPERADORAS[layout].nome} aceitou o primeiro pedido
      </ChaveDoTeste>
      {pendenciasDeHomologacao(layout, efetivos).map(pendencia => (
        <NotaDoFormulario key={pendencia}>{pendencia}</NotaDoFormulario>
      ))}
    </Secao>
  )
}

export const TestesDasFornecedoras = (edicao: EdicaoDosDados) => (
  <Secao
    dobrada
    Icone={BadgeCheck}
    titulo="Pedidos-teste das fornecedoras de VR e VA"
    frase="Marque as que já aceitaram um pedido desta empresa."
  >
    <GradeDoFormulario minimo={LARGURA_LARGA}>
      {OPERADORAS_VR_VA.map(({ id, nome, layout }) => {
        const marca = marcaDe(edicao.proprios, layout)
        // A layout found in OPERADORAS is labelled with the file channel, any other with the
        // spreadsheet one. The label shows only until the supplier is marked.
        const canal = layout in OPERADORAS ? CANAL_DO_ARQUIVO : CANAL_DA_PLANILHA
        return (
          <ChaveDoTeste
            key={id}
            {...edicao}
            layout={layout}
            aria-label={`Pedido-teste aceito — ${nome}`}
            detalhe={
              marca ? `Pedido-teste aceito ${quandoEQuem(marca)}` : `${canal} · marque quando aceitar o 1º pedido`
            }
          >
            {nome} <Selo tom={marca ? 'ok' : 'neutro'}>{ROTULOS_DOS_ESTADOS[marca ? 'pronta' : 'confirmar']}</Selo>
          </ChaveDoTeste>
        )
      })}
    </GradeDoFormulario>
  </Secao>
)
