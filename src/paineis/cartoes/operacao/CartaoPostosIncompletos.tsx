/*
 * Shows the posts that are short of people right now, in two forms: bars by percentage on the TV,
 * and linked rows with names elsewhere. Both start from the gaps already found in the panel's live
 * attendance and share the same window over the list. The helpers at the top decide who counts as
 * missing and how open vacancies weigh, so the two forms agree on those numbers. With no gaps the
 * card is hidden.
 */
import { UserX } from 'lucide-react'
import { Fragment, type ReactNode } from 'react'
import { comPontos, emLista, pluralizar } from '@/data/texto/basico'
import { BarrasHorizontais } from '@/data/ui/graficos/BarrasHorizontais'
import { tomDoPercentual } from '@/data/ui/graficos/estiloDoGrafico'
import { linkDoDiaNoPosto } from '@/escalas/agenda/celulas'
import type { PresencaDoPosto } from '@/ponto/conferir/presenca/presencaAoVivo'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado, TextoDoTom } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'

/**
 * Limits the names, not the count: the row still states the full number of people missing.
 */
const NOMES_NA_LINHA = 3

/** Quem não está, sem os atrasados, que se contam à parte, nem quem acabou de ser chamado. */
const quemFalta = ({ emFalta }: PresencaDoPosto) =>
  emFalta.filter(({ status, horaEntrada }) => status === 'falta' || horaEntrada)
/**
 * Gives false when there are no vacancies, so the row can filter the part out instead of printing
 * a zero.
 */
const textoDasVagas = ({ vagas }: PresencaDoPosto) => vagas > 0 && pluralizar(vagas, 'vaga aberta', 'vagas abertas')

/** Também do lugar em aberto, que não é de ninguém. */
const percentualDoPosto = ({ bateram, esperadosAteAgora, vagas }: PresencaDoPosto): number =>
  Math.round((bateram / Math.max(1, esperadosAteAgora + vagas)) * 100)

/**
 * Builds the text of one row from the parts that apply to the post. The percentage here is the
 * post's own pct, while the TV bars use percentualDoPosto, which also counts vacancies.
 */
function LinhaDoPosto({ posto }: { posto: PresencaDoPosto }) {
  const { bateram, esperadosAteAgora, pct, atrasados, semComoConfirmar } = posto
  const faltam = quemFalta(posto).map(({ nome }) => nome)
  // With 5 people missing, outros is 2 and the row reads three names followed by 'mais 2'. With 3
  // or fewer it is zero or negative and nothing is added.
  const outros = faltam.length - NOMES_NA_LINHA
  const nomes = [...faltam.slice(0, NOMES_NA_LINHA), ...(outros > 0 ? [`mais ${outros}`] : [])]
  const vagas = textoDasVagas(posto)
  // Parts that do not apply are false and are removed before rendering, so the ' · ' separator,
  // placed from the second part on, never opens the row or appears twice in a row.
  const partes: ReactNode[] = [
    esperadosAteAgora > 0 && (
      <>
        <b>
          {bateram}/{esperadosAteAgora}
        </b>
        <TextoApagado> ({pct}%)</TextoApagado>
      </>
    ),
    faltam.length > 0 && (
      <TextoDoTom tom="ruim">
        {faltam.length} faltando: {emLista(nomes)}
      </TextoDoTom>
    ),
    vagas && <TextoDoTom tom="ruim">{vagas}</TextoDoTom>,
    atrasados > 0 && <TextoDoTom tom="atencao">{atrasados} atrasado(s)</TextoDoTom>,
    semComoConfirmar > 0 && <TextoDoTom tom="atencao">{semComoConfirmar} sem como confirmar</TextoDoTom>,
  ].filter(Boolean)
  return (
    <>
      <b>{posto.postoNome}</b>
      <TextoApagado> · {posto.clienteNome}</TextoApagado> —{' '}
      {partes.map((parte, i) => (
        <Fragment key={i}>
          {i > 0 && ' · '}
          {parte}
        </Fragment>
      ))}
    </>
  )
}

export function CartaoPostosIncompletos() {
  const { aoVivo, hoje, leitura, modo, estilo } = usePainel()
  // Falls back to an empty list so the window hook below can run before the live data exists.
  const comLacuna = aoVivo?.postosComLacuna ?? []
  const janela = useJanelaDaLista(comLacuna.length)
  if (!aoVivo) return <CartaoSemLeitura titulo="Postos incompletos" icone={<UserX />} leitura={leitura} />
  if (!comLacuna.length) return null
  // These are the overall totals for the footer, not the sum of the posts listed in this card.
  const { bateram, esperadosAteAgora, pct, justificados } = aoVivo.geral
  // De longe lê-se a barra: a mais curta vem primeiro.
  const postos = modo === 'tv' ? comLacuna.toSorted((a, b) => percentualDoPosto(a) - percentualDoPosto(b)) : comLacuna
  // Cut after sorting, so on the TV the first page holds the lowest percentages of the whole list
  // and not merely of one page. Sorting does not change the length, so the window measured on
  // comLacuna still fits.
  const naJanela = postos.slice(janela.inicio, janela.fim)
  return (
    <MolduraDoCartao
      titulo={`${pluralizar(comLacuna.length, 'posto incompleto', 'postos incompletos')} agora`}
      icone={<UserX />}
      tom="ruim"
      rodape={[
        esperadosAteAgora > 0 && `${bateram} de ${esperadosAteAgora} bateram ponto hoje (${pct}%)`,
        justificados > 0 && `${justificados} com falta justificada, fora da conta`,
      ]
        .filter(Boolean)
        .join(' · ')}
      atalho={{ para: '/app/ponto-tempo-real', texto: 'ver quem é, posto a posto' }}
    >
      {modo === 'tv' ? (
        <BarrasHorizontais
          estilo={estilo}
          maximo={100}
          formatar={valor => `${valor}%`}
          linhas={naJanela.map(posto => {
            const { postoNome: rotulo, bateram, esperadosAteAgora } = posto
            // Vacancies enlarge the base: 3 clocked in, 4 expected and 1 vacancy give 3/5, a bar
            // of 60, although the text beside it says 3/4. With nobody expected and no vacancy the
            // base is held at 1, which avoids dividing by zero.
            const [valor, faltam] = [percentualDoPosto(posto), quemFalta(posto).length]
            const apoio = comPontos(
              esperadosAteAgora > 0 && `${bateram}/${esperadosAteAgora}`,
              faltam > 0 && `${faltam} faltando`,
              textoDasVagas(posto),
            )
            return { rotulo, valor, tom: tomDoPercentual(valor), apoio }
          })}
        />
      ) : (
        naJanela.map(posto => (
          <LinhaDoCartao
            key={posto.postoId}
            tom={posto.vagas || quemFalta(posto).length ? 'ruim' : 'atencao'}
            para={linkDoDiaNoPosto(posto.postoId, hoje)}
          >
            <LinhaDoPosto posto={posto} />
          </LinhaDoCartao>
        ))
      )}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
