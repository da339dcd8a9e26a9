/*
 * Gathers what decides lateness, absence and days off: the tolerances, the default place and the
 * holidays of the places where the posts are. The posts and the default place give the list of
 * places; that list, the chosen year and the local holidays give the agenda, which feeds both the
 * index counts and the two holiday blocks. Edits go out through mudar, and the changed form makes
 * the derived values run again.
 */
import { useMemo, useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { MINUTOS_PARA_FALTA_MAXIMO } from '@/escalas/jornada/jornadaParaFrequencia'
import { SelecaoDaUf } from '@/escalas/postos/SelecaoDaUf'
import { mensagemDeErro } from '@/sessao/erros/frases'
import {
  agendaDeFeriadosPorLugar,
  avisosDosDiasSemExpediente,
  lugaresDosPostos,
  paraAAgenda,
} from '../agendaDeFeriados'
import { AgendaDosLugares } from './AgendaDosLugares'
import { BlocoDosParametros } from './BlocoDosParametros'
import { NumeroDoParametro } from './campos'
import { MinhaAgenda } from './MinhaAgenda'
import { IndiceDaAba } from './navegacao'
import type { PropsDaAba } from './useRascunhoDosParametros'

/**
 * The lateness tolerance and the break may be 0, but the minutes until absence start at 1. Their
 * upper bound comes from the schedule code's constant, so change it there. Each field sends a
 * change holding only its own key.
 */
const Tolerancias = ({ form, mudar }: PropsDaAba) => (
  <BlocoDosParametros id="tolerancias" titulo="Tolerâncias do ponto">
    <GradeDoFormulario>
      <NumeroDoParametro
        rotulo="Tolerância de atraso (min)"
        dica="Até aqui, a entrada conta como no horário."
        valor={form.toleranciaAtrasoMin}
        de={0}
        ate={60}
        aoMudar={toleranciaAtrasoMin => mudar({ toleranciaAtrasoMin })}
      />
      <NumeroDoParametro
        rotulo="Minutos para falta"
        dica="Sem batida até aqui, a pessoa aparece como ausente."
        valor={form.minutosParaFalta}
        de={1}
        ate={MINUTOS_PARA_FALTA_MAXIMO}
        aoMudar={minutosParaFalta => mudar({ minutosParaFalta })}
      />
      <NumeroDoParametro
        rotulo="Intervalo padrão (min)"
        dica="O que a ficha propõe para uma escala nova."
        valor={form.intervaloPadraoMin}
        de={0}
        ate={120}
        aoMudar={intervaloPadraoMin => mudar({ intervaloPadraoMin })}
      />
    </GradeDoFormulario>
  </BlocoDosParametros>
)

function PracaPadrao({ form, mudar }: PropsDaAba) {
  // The blanks come first so that stored values win over them: no localPadrao gives two empty
  // strings, and { uf: 'SP' } gives SP with an empty municipio. Each edit sends the pair together,
  // so changing the UF keeps the municipality already typed.
  const local = { uf: '', municipio: '', ...form.localPadrao }
  return (
    <BlocoDosParametros
      id="praca-padrao"
      titulo="Praça padrão"
      ajuda="O lugar dos postos que não dizem onde ficam, e de quem não tem posto."
    >
      <GradeDoFormulario>
        <CampoForm label="UF">
          <SelecaoDaUf
            vazia="—"
            value={local.uf}
            onChange={({ target }) => mudar({ localPadrao: { ...local, uf: target.value } })}
          />
        </CampoForm>
        <CampoForm label="Município">
          <CampoTexto value={local.municipio} aoMudar={municipio => mudar({ localPadrao: { ...local, municipio } })} />
        </CampoForm>
      </GradeDoFormulario>
    </BlocoDosParametros>
  )
}

export function AbaDosFeriados(props: PropsDaAba) {
  const { localPadrao, feriadosLocais, feriadosExtras, toleranciaAtrasoMin } = props.form
  // Further down, the error is tested before the loading state, and the list of places is drawn
  // only when neither holds. The tolerances, the default place and the company's own agenda are
  // shown without waiting for the posts.
  const { data: postos, carregando, erro } = useCollection('postos')
  // The first four characters of today's date are the year, as in 2027 from 2027-03-10.
  const esteAno = Number(hoje().slice(0, 4))
  const [ano, setAno] = useState(esteAno)
  const lugares = useMemo(() => lugaresDosPostos(postos, { localPadrao }), [postos, localPadrao])
  // repetidosNaAgenda refers to entries by their position in feriadosLocais, so the agenda must
  // come from the same array that MinhaAgenda lists. New holidays are appended at the end, which
  // leaves the earlier positions as they were.
  const agenda = useMemo(
    () => agendaDeFeriadosPorLugar(lugares, ano, feriadosLocais ?? []),
    [lugares, ano, feriadosLocais],
  )
  // The year is not a dependency, so switching the selector leaves these warnings as they are.
  const avisosDosDias = useMemo(
    () => avisosDosDiasSemExpediente(lugares, { feriadosExtras, feriadosLocais }),
    [lugares, feriadosExtras, feriadosLocais],
  )
  return (
    <>
      <IndiceDaAba
        passos={[
          {
            alvo: 'tolerancias',
            titulo: 'Tolerâncias',
            frase: 'Quando é atraso, quando é falta.',
            resumo: `${toleranciaAtrasoMin} min de tolerância`,
          },
          {
            alvo: 'feriados-dos-lugares',
            titulo: 'Feriados dos lugares',
            frase: 'Os do estado e do município de cada posto.',
            resumo: `${agenda.aConfirmar.length} a confirmar`,
          },
          {
            alvo: 'minha-agenda',
            titulo: 'Minha agenda',
            frase: 'Os que a empresa incluiu.',
            resumo: `${feriadosLocais?.length ?? 0} na agenda`,
          },
        ]}
      />
      <Tolerancias {...props} />
      <PracaPadrao {...props} />
      <BlocoDosParametros
        id="feriados-dos-lugares"
        titulo="Feriados dos lugares"
        ajuda="Os nacionais valem sempre. Um feriado a confirmar só entra nas contas depois de ir para a sua agenda."
        acoes={
          <Segmentos
            rotulo="Ano"
            valor={String(ano)}
            opcoes={[esteAno, esteAno + 1].map(String)}
            aoMudar={novo => setAno(Number(novo))}
          />
        }
      >
        {erro ? (
          <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os postos')} />
        ) : carregando ? (
          <Esqueleto linhas={3} altura="h-10" />
        ) : (
          <AgendaDosLugares
            agenda={agenda}
            aoIncluir={novos => props.mudar({ feriadosLocais: [...(feriadosLocais ?? []), ...novos.map(paraAAgenda)] })}
          />
        )}
      </BlocoDosParametros>
      <BlocoDosParametros id="minha-agenda" titulo="Minha agenda">
        <MinhaAgenda {...props} ano={ano} repetidos={agenda.repetidosNaAgenda} avisosDosDias={avisosDosDias} />
      </BlocoDosParametros>
    </>
  )
}
