/*
 * Shows who arrived late or has not arrived today, under a title with the count on time. Live
 * people from the panel are adapted to the shape resumoDaChegada expects, and that summary
 * supplies the counts and the two lists. When nobody is expected yet, a sentence explains why
 * instead of a ratio. The footer accounts for people the list leaves out.
 */
import { LogIn } from 'lucide-react'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDeTudoCerto, LinhaDoCartao, MotivoDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'
import {
  fraseAntesDaHora,
  fraseSemComoConfirmar,
  type LinhaDaChegada,
  resumoDaChegada,
} from '../../quadro/regras/chegada'

/** Na tela, de cada lista; a televisão passa todas as páginas. */
const MAIORES_ATRASOS = 30

/**
 * With an entry time the phrase is about lateness; without one it depends on estado, which tells a
 * no-show from someone still to clock in.
 */
function Atraso({ horaEntrada, atrasoMin, estado }: LinhaDaChegada) {
  const minutos = <b>{atrasoMin} min</b>
  if (horaEntrada)
    return (
      <>
        chegou <b>{horaEntrada}</b>, {minutos} de atraso
      </>
    )
  return (
    <>
      {estado === 'nao-apareceu' ? 'não apareceu' : 'ainda não bateu'} — {minutos} do horário
    </>
  )
}

export function CartaoChegadaDeHoje() {
  const { aoVivo, leitura, modo } = usePainel()
  // Works on an empty list while aoVivo is absent, so that the window hook below is reached on
  // each render. Of the fields added here, trabalhaHoje is false just for a status of folga.
  const resumo = resumoDaChegada(
    (aoVivo?.pessoas ?? []).map(pessoa => ({
      ...pessoa,
      posto: pessoa.postoNome,
      temHorario: !!pessoa.previsto.horaEntrada,
      trabalhaHoje: pessoa.status !== 'folga',
    })),
    modo === 'tv' ? undefined : MAIORES_ATRASOS,
  )
  const { noHorario, esperados, porChegar, atrasados, faltando, semComoConfirmar, semHorario } = resumo
  const { textoDaCobertura } = resumo
  const lista = [...atrasados, ...faltando]
  const janela = useJanelaDaLista(lista.length)
  if (!aoVivo) return <CartaoSemLeitura titulo="Quem já chegou hoje" icone={<LogIn />} leitura={leitura} />
  // Nobody expected so far has three possible causes, tested in this order: people still to
  // arrive, people without a set time, or nobody scheduled.
  if (!esperados)
    return (
      <MolduraDoCartao titulo="Quem já chegou hoje" icone={<LogIn />}>
        <MotivoDoCartao>
          {porChegar
            ? fraseAntesDaHora(porChegar + semHorario)
            : semHorario
              ? `${textoDaCobertura} — sem hora esperada não há como dizer quem chegou no horário.`
              : 'Ninguém com horário de entrada está escalado para hoje.'}
        </MotivoDoCartao>
      </MolduraDoCartao>
    )
  const fora = Math.max(0, esperados - noHorario)
  // People not on time who are neither listed nor impossible to confirm: 100 expected and 55 on
  // time leave 45; with 36 listed and 4 unconfirmed, 5 stay off the list. Math.max holds the
  // result at zero should the counts overlap.
  const deFora = Math.max(0, fora - lista.length - semComoConfirmar)
  const ressalvas = [
    textoDaCobertura,
    lista.length > 0 && semComoConfirmar > 0 && `${semComoConfirmar} sem como confirmar`,
    deFora > 0 && `a lista traz os ${lista.length} de maior atraso · outros ${deFora} ficaram de fora dela`,
  ]
  return (
    <MolduraDoCartao
      titulo={`Chegada de hoje: ${noHorario} de ${esperados} no horário`}
      icone={<LogIn />}
      tom={faltando.length ? 'ruim' : fora ? 'atencao' : 'bom'}
      rodape={ressalvas.filter(Boolean).join(' · ') || 'a hora e o atraso são os mesmos que vão para a folha'}
      atalho={{ para: '/app/ponto-tempo-real', texto: 'ver a chegada de todo mundo' }}
    >
      {!fora && (
        <LinhaDeTudoCerto>
          Todo mundo chegou no horário —{' '}
          <b>
            {noHorario}/{esperados}
          </b>
          .
        </LinhaDeTudoCerto>
      )}
      {lista.slice(janela.inicio, janela.fim).map(pessoa => (
        <LinhaDoCartao key={pessoa.funcionarioId} tom={pessoa.estado === 'nao-apareceu' ? 'ruim' : 'atencao'}>
          <b>{pessoa.nome}</b>
          <TextoApagado> · {pessoa.posto}</TextoApagado> — <Atraso {...pessoa} />
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
      {!lista.length && semComoConfirmar > 0 && (
        <MotivoDoCartao>{fraseSemComoConfirmar(semComoConfirmar)}</MotivoDoCartao>
      )}
    </MolduraDoCartao>
  )
}
