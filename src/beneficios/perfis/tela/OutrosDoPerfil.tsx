/*
 * Edits the extra benefits of a profile, such as a food basket or childcare, as one card per
 * benefit. A card reports just the part that changed; OutrosDoPerfil merges it into that benefit,
 * puts it in a new copy of the list and sends the whole list up through mudar. lerOutrosBeneficios
 * reads the same data to collect the warnings shown above the cards. The discount fields appear
 * for benefits that entraNaConta accepts.
 */
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import {
  BotaoAdicionar,
  BotaoRemover,
  CartaoDeLinha,
  LinhaDeMarcar,
  NotaDoFormulario,
} from '@/data/ui/formulario/linhas'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { EscolhaDoParametro } from '@/folha/parametros/tela/campos'
import type { OutroBeneficio, TipoDeOutroBeneficio } from '../../tipos'
import { registrosDe } from '../../transporte/valeTransporte'
import { lerOutrosBeneficios, TIPOS_DE_OUTRO_BENEFICIO } from '../lerOutrosBeneficios'
import { entraNaConta } from '../outrosBeneficios'
import { competenciaAtual } from '../perfis'
import { CampoDoPercentual, Dobra, type PropsDoPerfil } from './campos'

/**
 * Default name of each type, used both as a fallback title and to tell whether a name is still the
 * default one.
 */
const TIPOS = Object.fromEntries(Object.entries(TIPOS_DE_OUTRO_BENEFICIO).map(([tipo, { nome }]) => [tipo, nome]))

/**
 * Each inicial is a complete discount, so a change of mode leaves no field of the old one behind:
 * going from 10% to a fixed value gives { modo: 'fixo', centavos: 0 }, without pct.
 */
const DESCONTOS = {
  nenhum: { rotulo: 'Sem desconto', inicial: { modo: 'nenhum' } },
  pct: { rotulo: '% do valor', inicial: { modo: 'pct', pct: 0 } },
  fixo: { rotulo: 'Valor fixo', inicial: { modo: 'fixo', centavos: 0 } },
} as const

/**
 * Uses || so that an empty name, as after clearing the field, falls back to the type's name; a
 * type not in the table ends as '?'. It keeps the card's title and accessible name from being
 * blank.
 */
const nomeDe = ({ nome, tipo }: OutroBeneficio): string => nome || TIPOS[tipo] || '?'

/**
 * Starts as a basket with the type's default name and adhesion, valid from the current month with
 * no end, worth zero and without discount. The user fills in the rest on the card.
 */
function beneficioNovo(outros: readonly OutroBeneficio[]): OutroBeneficio {
  let instante = Date.now()
  // The id comes from the clock in milliseconds and moves on until it is free within this profile:
  // at instant 1000, with ob-1000 and ob-1001 taken, the result is ob-1002. It must be unique here
  // because it is also the React key of the card.
  while (outros.some(({ id }) => id === `ob-${instante}`)) instante++
  const { nome, porAdesao } = TIPOS_DE_OUTRO_BENEFICIO.cesta
  return {
    id: `ob-${instante}`,
    tipo: 'cesta',
    nome,
    desde: competenciaAtual(),
    ate: null,
    valorCentavos: 0,
    desconto: { modo: 'nenhum' },
    porAdesao,
    proporcional: false,
    origem: null,
    fornecedor: null,
  }
}

interface PropsDaLinha {
  beneficio: OutroBeneficio
  /**
   * Receives just the changed fields. The merge is shallow, so a nested value such as desconto or
   * fornecedor has to be passed whole.
   */
  mudar: (parte: Partial<OutroBeneficio>) => void
}

/**
 * A benefit without a discount shows as 'nenhum'. Choosing the mode already in force does nothing,
 * because applying inicial again would put the typed percentage or amount back to zero.
 */
const CamposDoDesconto = ({ beneficio: { desconto, nome }, mudar }: PropsDaLinha) => (
  <>
    <EscolhaDoParametro<keyof typeof DESCONTOS>
      rotulo="Desconto da pessoa"
      opcoes={DESCONTOS}
      valor={desconto?.modo ?? 'nenhum'}
      aoMudar={modo => modo !== desconto?.modo && mudar({ desconto: DESCONTOS[modo].inicial })}
    />
    {desconto?.modo === 'pct' && (
      <CampoDoPercentual
        rotulo={`Percentual do desconto: ${nome}`}
        valor={desconto.pct}
        aoMudar={pct => mudar({ desconto: { modo: 'pct', pct } })}
      />
    )}
    {desconto?.modo === 'fixo' && (
      <CampoForm label="Desconto por mês">
        <CampoDinheiro
          valueCents={desconto.centavos}
          aoMudar={centavos => mudar({ desconto: { modo: 'fixo', centavos } })}
        />
      </CampoForm>
    )}
  </>
)

/**
 * Clearing the supplier's name sets fornecedor to null and so drops its other fields, while typing
 * a name keeps them through the spread. An emptied end month is stored as null, meaning no end. If
 * porAdesao is missing, the box shows the default of the type without writing it.
 */
function CartaoDoBeneficio({ beneficio, mudar, remover }: PropsDaLinha & { remover: () => void }) {
  const { tipo, nome, desde, ate, valorCentavos, porAdesao, proporcional, origem, fornecedor } = beneficio
  function trocarTipo(novo: TipoDeOutroBeneficio) {
    const padrao = TIPOS_DE_OUTRO_BENEFICIO[novo]
    // The name follows the type just while it equals the old type's default; one the user wrote is
    // kept. Adhesion goes to the new type's default even if it had been ticked by hand. Picking
    // the same type again is ignored, which protects that tick.
    if (novo !== tipo)
      mudar({ tipo: novo, porAdesao: padrao.porAdesao, nome: nome === TIPOS[tipo] ? padrao.nome : nome })
  }
  return (
    <CartaoDeLinha
      role="group"
      aria-label={nomeDe(beneficio)}
      titulo={nomeDe(beneficio)}
      acoes={<BotaoRemover onClick={remover} />}
    >
      <GradeDoFormulario minimo="11rem">
        <EscolhaDoParametro rotulo="Tipo" opcoes={TIPOS_DE_OUTRO_BENEFICIO} valor={tipo} aoMudar={trocarTipo} />
        <CampoForm label="Nome">
          <CampoTexto value={nome ?? ''} aoMudar={nome => mudar({ nome })} />
        </CampoForm>
        <CampoForm label="Fornecedor">
          <CampoTexto
            value={fornecedor?.nome ?? ''}
            onChange={({ target: { value } }) => mudar({ fornecedor: value ? { ...fornecedor, nome: value } : null })}
          />
        </CampoForm>
        <CampoForm label="Desde">
          <CampoMes valor={desde} aoMudar={mes => mudar({ desde: mes })} />
        </CampoForm>
        <CampoForm label="Até">
          <CampoMes vazio="Sem fim" valor={ate} aoMudar={mes => mudar({ ate: mes || null })} />
        </CampoForm>
        <CampoForm label={tipo === 'creche' ? 'Teto por mês' : 'Valor por mês'}>
          <CampoDinheiro valueCents={valorCentavos} aoMudar={novo => mudar({ valorCentavos: novo })} />
        </CampoForm>
        {entraNaConta(beneficio) && <CamposDoDesconto beneficio={beneficio} mudar={mudar} />}
      </GradeDoFormulario>
      <div className="flex flex-wrap gap-x-6">
        <LinhaDeMarcar
          checked={porAdesao ?? !!TIPOS_DE_OUTRO_BENEFICIO[tipo]?.porAdesao}
          aoMudar={sim => mudar({ porAdesao: sim })}
        >
          Por adesão
        </LinhaDeMarcar>
        <LinhaDeMarcar checked={proporcional === true} aoMudar={sim => mudar({ proporcional: sim })}>
          Proporcional aos dias de vínculo
        </LinhaDeMarcar>
        <LinhaDeMarcar
          checked={origem?.tipo === 'convencao'}
          detalhe="O desconto dispensa a autorização escrita."
          aoMudar={sim => mudar({ origem: sim ? { tipo: 'convencao' } : null })}
        >
          A convenção obriga
        </LinhaDeMarcar>
      </div>
    </CartaoDeLinha>
  )
}

export function OutrosDoPerfil({ perfil, mudar }: PropsDoPerfil) {
  // The cards and the index i used for editing and removing refer to this list, and an edit writes
  // this list back, not perfil.outros as it came.
  const outros = registrosDe(perfil.outros)
  // Filled by the call below, whose return value is not needed here. A new array at each render
  // keeps old warnings from piling up, and the call has to come before the JSX that reads it.
  const avisos: string[] = []
  lerOutrosBeneficios(perfil.outros, avisos)
  return (
    <Dobra
      titulo="Outros benefícios (cesta, creche, seguro, plano…)"
      resumo={
        outros.length
          ? `${outros.length} no perfil: ${outros.map(nomeDe).join('; ')}`
          : 'nenhum: o perfil só tem VT, VR e VA'
      }
    >
      <NotaDoFormulario>
        O desconto entra na folha, no recibo de férias e na rescisão junto com os descontos recorrentes da ficha (e
        conta no aviso dos 30%). O custo da empresa aparece na folha só para conferência: quem lança o custo é a fatura
        do fornecedor. “Por adesão” vale só para quem aderiu na ficha (aba Benefícios). Para mudar o valor daqui para
        frente sem mexer nos meses de antes, use “Valores novos a partir de…”, lá em cima.
      </NotaDoFormulario>
      {avisos.map(aviso => (
        <AvisoEmLinha key={aviso}>{aviso}</AvisoEmLinha>
      ))}
      {outros.map((beneficio, i) => (
        <CartaoDoBeneficio
          key={beneficio.id}
          beneficio={beneficio}
          mudar={parte => mudar({ outros: outros.with(i, { ...beneficio, ...parte }) })}
          remover={() => mudar({ outros: outros.toSpliced(i, 1) })}
        />
      ))}
      <BotaoAdicionar onClick={() => mudar({ outros: [...outros, beneficioNovo(outros)] })}>
        Acrescentar benefício
      </BotaoAdicionar>
    </Dobra>
  )
}
