/*
 * Draws the outcome of checking an import: refused lines, people without a single matching record,
 * people who keep earlier hours, and a foldable row for each person. The components work from
 * their props and hold no state. The three alerts disappear when they have nothing to tell, and
 * the row turns the punches that enter, stay out or change type into short texts.
 */
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { emLista, pluralizar } from '@/data/texto/basico'
import { AlertaRecolhivel } from '@/data/ui/avisos/AlertaRecolhivel'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import type { LinhaRecusada } from '../../afd/leituraDeBatidas'
import { emBatidas, emDias, emPessoas } from '../resumoDoLote'
import { type PessoaDaImportacao, type SemDono, TEXTO_DE_QUEM_NAO_ENTRA } from './previaDaImportacao'

const NOMES_DAS_CHAVES = { cpf: 'CPF', pis: 'PIS', matricula: 'Matrícula' }
/**
 * Up to this many entries an alert starts open; from the fourth on it starts folded, with its
 * title giving the count.
 */
const A_VISTA = 3

/**
 * The comparison with 0 matters: `length &&` alone would make React print a 0 when the list is
 * empty.
 */
export const LinhasRecusadas = ({ recusadas }: { recusadas: readonly LinhaRecusada[] }) =>
  recusadas.length > 0 && (
    <AlertaRecolhivel
      titulo={pluralizar(recusadas.length, 'linha recusada', 'linhas recusadas')}
      abertoDeInicio={recusadas.length <= A_VISTA}
    >
      <ListaLonga itens={recusadas} idDe={({ linha }) => String(linha)} alturaDoItem={40}>
        {({ linha, motivo, trecho }) => (
          <p className="py-0.5 text-sm">
            Linha {linha}: {motivo}. <code className="block truncate text-xs">{trecho}</code>
          </p>
        )}
      </ListaLonga>
    </AlertaRecolhivel>
  )

/**
 * The item id joins the type and the value of the key, since the same digits can be a PIS for one
 * person and a registration number for another.
 */
export const QuemNaoSeAchou = ({ semDono }: { semDono: readonly SemDono[] }) =>
  semDono.length > 0 && (
    <AlertaRecolhivel
      titulo={`${emPessoas(semDono.length)} do arquivo sem ficha, ou com mais de uma`}
      resumo="Confira a empresa escolhida no alto e o PIS, o CPF ou a matrícula na ficha, e importe de novo: nada entra duas vezes."
      abertoDeInicio={semDono.length <= A_VISTA}
    >
      <ListaLonga itens={semDono} idDe={({ chave }) => chave.tipo + chave.valor} alturaDoItem={24}>
        {({ chave, nome, batidas }) => (
          <p className="py-0.5 text-sm">
            {NOMES_DAS_CHAVES[chave.tipo]} {chave.valor}
            {nome && ` (${nome})`}: {emBatidas(batidas)}
          </p>
        )}
      </ListaLonga>
    </AlertaRecolhivel>
  )

/**
 * Receives everyone in the preview and picks those with at least one day in `comOutrasHoras`. The
 * count in the title is of people, while the days are listed beside each name.
 */
export function QuemFicaComAsHorasDeAntes({ pessoas }: { pessoas: readonly PessoaDaImportacao[] }) {
  const delas = pessoas.filter(({ comOutrasHoras }) => comOutrasHoras.length)
  if (!delas.length) return null
  return (
    <AlertaRecolhivel
      titulo={`${emPessoas(delas.length)} com dias já importados com outras horas`}
      resumo="Nesses dias ficam as horas de antes. Para valerem as do arquivo, desfaça o lote em “Lotes” e importe de novo."
      abertoDeInicio={delas.length <= A_VISTA}
    >
      <ListaLonga itens={delas} idDe={({ funcionarioId }) => funcionarioId} alturaDoItem={24}>
        {({ nome, comOutrasHoras }) => (
          <p className="py-0.5 text-sm">
            {nome}: {emLista(comOutrasHoras.map(diaEMes))}
          </p>
        )}
      </ListaLonga>
    </AlertaRecolhivel>
  )
}

/**
 * The summary line has the totals and the exceptions, and unfolding it shows the punches that
 * enter. Someone with none still gets a row, saying there is nothing to import, with the reasons
 * next to the name.
 */
export function LinhaDaImportacao({ nome, batidas, dias, entram, naoEntram, acertam, contaDesde }: PessoaDaImportacao) {
  // Equal reasons are counted together: three of one and one of another give two parts, “3 …” and
  // “1 …”. With none the text is empty, and the “Não entram” line is not drawn.
  const deFora = [...agruparPor(naoEntram, motivo => motivo)]
    .map(([motivo, { length }]) => `${length} ${TEXTO_DE_QUEM_NAO_ENTRA[motivo]}`)
    .join(' · ')
  // The punches are grouped by the day on which they were made, not by the day their shift began:
  // an exit at 06:00 after a night shift appears under the following day.
  return (
    <details className="border-b border-slate-100 py-2 text-sm">
      <summary className="flex cursor-pointer items-baseline justify-between gap-3">
        <span className="min-w-0">
          <span className="block font-medium text-slate-900">{nome}</span>
          {deFora && <span className="block text-xs text-slate-600">Não entram: {deFora}.</span>}
          {acertam.length > 0 && (
            <span className="block text-xs text-slate-600">
              Já no sistema, mudam de tipo com o resto da jornada:{' '}
              {acertam.map(({ data, tipo }) => `${diaEMes(data)} ${horaDoInstante(data)} ${tipo}`).join(' · ')}.
            </span>
          )}
          {contaDesde && (
            <span className="block text-xs text-amber-800">
              A frequência desta pessoa começa em {diaBr(contaDesde)}: as batidas de antes entram e não dão saldo, mas
              contam no adicional noturno, nas horas extras e nas médias.
            </span>
          )}
        </span>
        <span className="shrink-0 tabular-nums">
          {batidas ? `${emBatidas(batidas)} em ${emDias(dias)}` : 'nada a importar'}
        </span>
      </summary>
      {[...agruparPor(entram, ({ data }) => diaNoFuso(data))].map(([dia, doDia]) => (
        <p key={dia} className="pt-1 text-xs text-slate-600 tabular-nums">
          <b className="font-semibold">{diaEMes(dia)}</b>{' '}
          {doDia.map(({ data, tipo }) => `${horaDoInstante(data)} ${tipo}`).join(' · ')}
        </p>
      ))}
    </details>
  )
}
