/*
 * Builds the column definitions for a table of people's presence today, from the name through the
 * punches to a drawn bar of the day. Labels, orders and time stretches are worked out in
 * linhaDaPresenca, and here they only become cells. The one instant given as agora sets both
 * today's date, used for the agenda links, and the current minute on the bar. The same link
 * calculation serves the person's name and the cover button, so the two lead to the same day.
 */
import type { ComponentProps } from 'react'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { duracaoEmHoras } from '@/data/calendario/textos'
import { Selo } from '@/data/ui/avisos/Selo'
import { LinhaDoDia } from '@/data/ui/graficos/LinhaDoDia'
import type { Coluna } from '@/data/ui/listas/DataTable'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { linkDoDiaNoPosto } from '@/escalas/agenda/celulas'
import { minutoDoDia } from '../barraDoDia'
import { ComApoio, Quem } from '../celulas'
import {
  atrasoQueConta,
  faixaPrevista,
  ORDENS_DA_PRESENCA,
  seloDaPresenca,
  textoDoPrevisto,
  trechosDeHoje,
} from './linhaDaPresenca'
import type { PresencaDaPessoa } from './presencaAoVivo'
import { pedeCobertura } from './resumoDaPresenca'

/** Numa linha só, uma frase comprida empurraria "O dia" para fora da tabela. */
const SeloDeFrase = (selo: ComponentProps<typeof Selo>) => (
  <span className="whitespace-normal sm:max-w-36">
    <Selo {...selo} quebra />
  </span>
)

interface PropsDaSituacao {
  linha: PresencaDaPessoa
  desdeOntem?: string
  /** O dia do posto onde se cobre o lugar dela; nulo a quem não abre a agenda. */
  diaDoPosto: string | null
}

function Situacao({ linha, desdeOntem, diaDoPosto }: PropsDaSituacao) {
  const { rotulo, tom } = seloDaPresenca(linha)
  // Either false or a duration text. It is false unless the status is falta or atraso with minutes
  // above zero, and then the title and the "+" suffix both disappear.
  const atraso = atrasoQueConta(linha) > 0 && duracaoEmHoras(linha.atrasoMin)
  const { lugar } = linha
  // A note is a sentence, such as "Coberto por bia", and needs the badge that wraps; the fixed
  // labels are short enough for the plain one.
  const SeloDaSituacao = lugar?.nota ? SeloDeFrase : Selo
  // The sign tells early from late: -12 shows "Almoço -12 min" with "adiantada em 12 min" in the
  // title, while a positive value gets its "+" added by hand.
  const almoco = linha.almocoFora
  // Whoever is still in from yesterday gets that badge first, and the one for today only when it
  // adds something: a note, a falta or an atraso. Otherwise "Folga" would stand beside someone who
  // is working.
  return (
    <span className="inline-flex flex-col items-start gap-1">
      {desdeOntem && <SeloDeFrase tom="ok">{`No posto desde ${desdeOntem}`}</SeloDeFrase>}
      {(!desdeOntem || lugar?.nota || linha.status === 'falta' || linha.status === 'atraso') && (
        <SeloDaSituacao tom={tom} title={atraso ? `${rotulo} há ${atraso}` : undefined}>
          {atraso ? `${rotulo} +${atraso}` : rotulo}
        </SeloDaSituacao>
      )}
      {almoco && (
        <Selo
          tom="atencao"
          semPonto
          title={`${almoco.tipo} ${almoco.min > 0 ? 'atrasada' : 'adiantada'} em ${Math.abs(almoco.min)} min em relação ao horário fixo de almoço`}
        >
          {`Almoço ${almoco.min > 0 ? '+' : ''}${almoco.min} min`}
        </Selo>
      )}
      {diaDoPosto && pedeCobertura(linha) && (
        <LinkDeRota to={diaDoPosto} aria-label={`Mandar cobertura para ${linha.nome}`}>
          Mandar cobertura
        </LinkDeRota>
      )}
    </span>
  )
}

const hora = (key: 'horaEntrada' | 'saidaAlmoco' | 'retornoAlmoco', header: string): Coluna<PresencaDaPessoa> => ({
  key,
  header,
  align: 'right',
  // A punch not yet made can be an empty string, not just undefined, so || is needed here: ??
  // would leave the cell blank.
  render: linha => linha[key] || '—',
})

/**
 * Dentro de um cliente as linhas vêm posto a posto: não dizem o lugar, nem se reordenam. Com `abreAAgenda`, o nome de cada pessoa
 * leva ao dia do posto dela, onde também se cobre a falta.
 */
export function colunasDaPresenca(
  porPessoa: boolean,
  agora: number,
  abreAAgenda: boolean,
  desdeOntem: ReadonlyMap<string, string>,
): Coluna<PresencaDaPessoa>[] {
  const hoje = diaNoFuso(agora)
  function diaDoPostoDe(linha: PresencaDaPessoa): string | null {
    // A lugar whose postoId is null, as when someone covers her, falls back to the posto on her
    // own row.
    const posto = linha.lugar?.postoId || linha.postoId
    // A quem ficou do turno de ontem, e já falta no de hoje, é no de hoje que se cobre.
    const noDeOntem = linha.lugar?.deOntem || (desdeOntem.has(linha.funcionarioId) && !pedeCobertura(linha))
    return abreAAgenda && posto ? linkDoDiaNoPosto(posto, noDeOntem ? somarDias(hoje, -1) : hoje) : null
  }
  // The key also picks the accessor, so a column built this way must have its order in
  // ORDENS_DA_PRESENCA, or it does not compile.
  const ordem = (key: keyof typeof ORDENS_DA_PRESENCA) => ({
    key,
    sortable: porPessoa,
    accessor: ORDENS_DA_PRESENCA[key],
  })
  const lugar: Coluna<PresencaDaPessoa> = {
    ...ordem('lugar'),
    header: 'Cliente e posto',
    cede: { peso: 2, minimoPx: 120 },
    render: ({ clienteNome, postoNome }) => <ComApoio apoio={postoNome}>{clienteNome}</ComApoio>,
  }
  return [
    {
      ...ordem('pessoa'),
      header: 'Pessoa',
      cede: { peso: 1, minimoPx: 170 },
      render: linha => <Quem nome={linha.nome} apoio={linha.cargo} para={diaDoPostoDe(linha)} />,
    },
    ...(porPessoa ? [lugar] : []),
    {
      ...ordem('situacao'),
      header: 'Situação',
      render: linha => (
        <Situacao linha={linha} desdeOntem={desdeOntem.get(linha.funcionarioId)} diaDoPosto={diaDoPostoDe(linha)} />
      ),
    },
    { ...ordem('previsto'), header: 'Previsto', align: 'right', render: linha => textoDoPrevisto(linha) || '—' },
    hora('horaEntrada', 'Entrada'),
    hora('saidaAlmoco', 'Almoço'),
    hora('retornoAlmoco', 'Retorno'),
    { key: 'saida', header: 'Saída', align: 'right', render: ({ saida }) => (saida ? <b>{saida}</b> : '—') },
    {
      key: 'dia',
      header: 'O dia',
      render: linha => (
        <div className="w-36">
          <LinhaDoDia
            previsto={faixaPrevista(linha)}
            trabalhado={trechosDeHoje(linha)}
            batidasMin={linha.batidas.map(minutoDoDia)}
            agoraMin={minutoDoDia(agora)}
          />
        </div>
      ),
    },
  ]
}
