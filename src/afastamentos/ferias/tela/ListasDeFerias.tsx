/*
 * Draws the vacation board as a stack of sections built from the lists already sorted out in
 * quadro: people marked as on leave with no period recorded, people close to the granting limit,
 * those away today and those leaving soon. Nothing is filtered here; filtrado merely changes the
 * wording of the empty messages. The set of marked people belongs to the parent: a click hands a
 * new set to aoMarcar, and the result comes back through marcadas. Leaving out a callback removes
 * the button or checkbox that depends on it.
 */
import { Plus } from 'lucide-react'
import { diaBr } from '@/data/calendario/textos'
import { comInicialMaiuscula, pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { fraseDeQuemNaoSeSabe } from '../deAntesDoSistema'
import { MAXIMO_DO_LOTE_DE_FERIAS } from '../planoDeFeriasEmLote'
import {
  type ConcessivoNoQuadro,
  DIAS_DAS_PROGRAMADAS,
  DIAS_DE_ALERTA_DO_CONCESSIVO,
  type FeriasNoQuadro,
  type QuadroDeFerias,
} from '../quadroDeFerias'
import { LinhaDaListaDeFerias, SecaoDaListaDeFerias } from './listas'

const dias = (n: number) => pluralizar(n, 'dia', 'dias')

function Concessivo({
  saldo,
  aquisitivoDe,
  aquisitivoAte,
  limiteISO,
  diasParaVencer,
  vencidos,
  emDobro,
}: ConcessivoNoQuadro) {
  // The limit day itself still counts as in time: 0 reads "hoje", 5 reads "em 5 dias", and a
  // negative number switches to the red sentence. The closing remark needs at least two overdue
  // periods, so vencidos 3 with emDobro 1 adds "São 3 períodos sem férias, 1 já em dobro", while
  // emDobro 0 drops the second half.
  return (
    <>
      {dias(saldo)} de {diaBr(aquisitivoDe)} a {diaBr(aquisitivoAte)}.{' '}
      {diasParaVencer < 0 ? (
        <b className="font-medium text-red-700">O limite passou em {diaBr(limiteISO)}: paga em dobro.</b>
      ) : (
        `Conceder até ${diaBr(limiteISO)} (${diasParaVencer ? `em ${dias(diasParaVencer)}` : 'hoje'}).`
      )}
      {vencidos > 1 && ` São ${vencidos} períodos sem férias${emDobro ? `, ${emDobro} já em dobro` : ''}.`}
    </>
  )
}

interface Props {
  quadro: QuadroDeFerias
  filtrado: boolean
  detalheDe: (funcionarioId: string) => string
  /**
   * Holds ids of people, not of vacations, because a mark is made on someone who has nothing
   * scheduled in that row yet.
   */
  marcadas: ReadonlySet<string>
  /** Cada gesto falta a quem não o pode fazer. */
  aoMarcar?: (ids: ReadonlySet<string>) => void
  aoLancar?: (funcionarioId: string) => void
  aoCancelar?: (ferias: FeriasNoQuadro) => void
}

export function ListasDeFerias({ quadro, filtrado, detalheDe, marcadas, aoMarcar, aoLancar, aoCancelar }: Props) {
  const { deFeriasHoje, programadas, semPeriodo, concessivo, semAsDeAntes } = quadro
  const ninguem = (frase: string) => `Ninguém ${frase}${filtrado ? ' com estes filtros' : ''}.`
  const quem = ({ funcionarioId, nome }: { funcionarioId: string; nome: string }) => ({
    funcionarioId,
    nome,
    detalhe: detalheDe(funcionarioId),
  })
  // Yields undefined when aoLancar is missing, which leaves the row's action area with just its
  // link.
  const lancar = (funcionarioId: string) =>
    aoLancar && (
      <Botao variante="secundario" icone={<Plus aria-hidden size={14} />} onClick={() => aoLancar(funcionarioId)}>
        Lançar
      </Botao>
    )
  // Builds a new set instead of changing marcadas, which the parent owns and React compares by
  // reference. With a and b marked, toggling b gives {a} and toggling c gives {a, b, c}.
  const alternar = (id: string) =>
    new Set(marcadas.has(id) ? [...marcadas].filter(outro => outro !== id) : [...marcadas, id])
  // Serves both the "today" and the "coming days" sections. The key is the vacation's id, not the
  // person's, since these rows stand for vacation records. Once the status is Paga the cancel
  // button disappears, even for someone who may cancel.
  const lancada = (ferias: FeriasNoQuadro) => (
    <LinhaDaListaDeFerias
      key={ferias.feriasId}
      {...quem(ferias)}
      chip={ferias.status}
      texto={
        <>
          {diaBr(ferias.inicio)} a {diaBr(ferias.fim)} · {dias(ferias.diasGozados)} · volta em {diaBr(ferias.retorno)}
          {ferias.aviso && <span className="block text-amber-800">{comInicialMaiuscula(ferias.aviso)}.</span>}
        </>
      }
      acoes={
        aoCancelar &&
        ferias.status !== 'Paga' && (
          <Botao variante="secundario" onClick={() => aoCancelar(ferias)}>
            Cancelar
          </Botao>
        )
      }
    />
  )
  // Replaces the current marks instead of adding to them, and takes people in the order concessivo
  // arrives, so the batch maximum keeps the head of the list. The label follows the same
  // comparison: at or under the maximum it says all. With a single person the row's own checkbox
  // is enough.
  const marcarOsPrimeiros = aoMarcar && concessivo.length > 1 && (
    <Botao
      variante="fantasma"
      onClick={() => aoMarcar(new Set(concessivo.slice(0, MAXIMO_DO_LOTE_DE_FERIAS).map(item => item.funcionarioId)))}
    >
      {concessivo.length > MAXIMO_DO_LOTE_DE_FERIAS
        ? `Marcar as ${MAXIMO_DO_LOTE_DE_FERIAS} primeiras`
        : 'Marcar todas'}
    </Botao>
  )
  // The section of people without a period exists only while it has items, which is why its empty
  // text can be blank; the three others stay on screen and explain that they are empty. Checkboxes
  // appear in the limit section alone.
  return (
    <>
      {semAsDeAntes.length > 0 && <Aviso gravidade="impede">{fraseDeQuemNaoSeSabe(semAsDeAntes.length)}</Aviso>}
      {semPeriodo.length > 0 && (
        <SecaoDaListaDeFerias alerta titulo="De férias na ficha, sem período lançado" itens={semPeriodo} vazia="">
          {item => (
            <LinhaDaListaDeFerias
              key={item.funcionarioId}
              {...quem(item)}
              texto={item.porque}
              acoes={lancar(item.funcionarioId)}
            />
          )}
        </SecaoDaListaDeFerias>
      )}
      <SecaoDaListaDeFerias
        titulo="Perto do limite para conceder"
        alerta={concessivo.some(({ diasParaVencer }) => diasParaVencer < 0)}
        acoes={marcarOsPrimeiros}
        itens={concessivo}
        vazia={ninguem(`tem férias vencendo em ${DIAS_DE_ALERTA_DO_CONCESSIVO} dias`)}
      >
        {item => (
          <LinhaDaListaDeFerias
            key={item.funcionarioId}
            {...quem(item)}
            texto={<Concessivo {...item} />}
            acoes={lancar(item.funcionarioId)}
            marcada={marcadas.has(item.funcionarioId)}
            aoMarcar={aoMarcar && (() => aoMarcar(alternar(item.funcionarioId)))}
          />
        )}
      </SecaoDaListaDeFerias>
      <SecaoDaListaDeFerias titulo="De férias hoje" itens={deFeriasHoje} vazia={ninguem('está de férias hoje')}>
        {lancada}
      </SecaoDaListaDeFerias>
      <SecaoDaListaDeFerias
        titulo={`Saem nos próximos ${DIAS_DAS_PROGRAMADAS} dias`}
        itens={programadas}
        vazia={ninguem('tem férias marcadas para esses dias')}
      >
        {lancada}
      </SecaoDaListaDeFerias>
    </>
  )
}
