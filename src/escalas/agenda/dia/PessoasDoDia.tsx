/*
 * Lists the people of a day in up to three groups: those of the cell, those of other functions and
 * those with a day off. For each person in the first two, linhaDe joins the allocation, any
 * pending absence and the clock records, and from them gets the situation and the actions that
 * LinhaDaPessoa draws. Nothing is written here: the clicks go to dia.
 */
import { Botao } from '@/data/ui/pagina/Botao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { toleranciasDoPonto } from '../../jornada/jornadaParaFrequencia'
import type { Posto } from '../../tipos'
import { type CelulaDoDia, deixaAVaga, type PessoaNaCelula } from '../celulas'
import type { Agenda } from '../useAgenda'
import { acoesDaPessoaNoDia, type DireitosNaAgenda } from './acoesDaPessoaNoDia'
import { temFolgaDada } from './folgaNoDia'
import { LinhaDaPessoa, type PropsDaLinha } from './LinhaDaPessoa'
import { freelancerJaVeio, situacaoDaLinha } from './textosDoDia'
import type { AcoesDoDia } from './useAcoesDoDia'
import { usePontoDoDia } from './usePontoDoDia'

export interface PropsDoDia {
  agenda: Agenda
  posto: Posto
  celula: CelulaDoDia
  /**
   * A single instant for the whole list, so that every line is judged at the same moment.
   */
  agora: number
  pode: DireitosNaAgenda
}

/** Quem não apareceu sobe, e depois quem já se sabia que não vinha: é por causa deles que se abriu o dia. */
const urgencia = ({ pessoa, situacao }: PropsDaLinha): number =>
  situacao.tom === 'grave' ? 2 : Number(deixaAVaga(pessoa) && !pessoa.cobertaPor)

const LISTA = 'divide-y divide-slate-100'
const TITULO = 'mt-4 text-xs font-semibold text-slate-600'

export function PessoasDoDia({ agenda, posto, celula, agora, pode, dia }: PropsDoDia & { dia: AcoesDoDia }) {
  const { data, pessoas, outrasFuncoes } = celula
  const { hoje } = agenda
  // Both groups go into one reading of the clock records, since linhaDe asks for the records of
  // either.
  const ids = [...pessoas, ...outrasFuncoes].map(({ funcionarioId }) => funcionarioId)
  const { registrosDe, postoSemFonte } = usePontoDoDia(posto, data, ids, agora, agenda.escalas)
  // Taken from the allocations and not from the cell, so the day off can be undone from the
  // allocation that holds it.
  const deFolga = dia.lotacoes.filter(lotacao => temFolgaDada(lotacao, data))

  function linhaDe(pessoa: PessoaNaCelula): PropsDaLinha {
    const lotacao = dia.lotacaoDe(pessoa)
    const faltaPendente = !!dia.faltaPendenteDe(pessoa)
    // Someone without an allocation, such as a one-off, gets the tolerance from the agenda's
    // settings alone.
    const { toleranciaMin } = toleranciasDoPonto(lotacao ?? {}, agenda.config)
    const ponto = { postoId: posto.id, data, agora, toleranciaMin, registros: registrosDe(pessoa.funcionarioId) }
    const jaVeio = freelancerJaVeio(pessoa, ponto)
    // O turno de quem é de outra função não aparece na célula: não haveria como ver a falta, nem desfazê-la.
    const direitos = outrasFuncoes.includes(pessoa) ? { ...pode, marcarFalta: false } : pode
    // Worked out before the line is assembled because it serves three ends: the text shown, the
    // order in the list, and naoVeio, which goes along with the chosen action.
    const situacao = situacaoDaLinha(pessoa, ponto, { faltaPendente, postoSemFonte })
    return {
      pessoa,
      faltaPendente,
      situacao,
      acoes: acoesDaPessoaNoDia({ pessoa, lotada: !!lotacao, faltaPendente, data, hoje, pode: direitos, jaVeio }),
      aoAgir: acao => dia.agir(acao, pessoa, situacao.naoVeio),
    }
  }
  // Sorting comes after linhaDe because urgency depends on the situation. A serious one counts 2,
  // an uncovered absence 1 and a covered one 0; ties keep the order of the cell. The sort acts on
  // the array made by map, so the agenda's own list is not disturbed.
  const lista = (quem: readonly PessoaNaCelula[]) => (
    <ul className={LISTA}>
      {quem
        .map(linhaDe)
        .sort((a, b) => urgencia(b) - urgencia(a))
        .map(linha => (
          <LinhaDaPessoa key={linha.pessoa.funcionarioId} {...linha} />
        ))}
    </ul>
  )

  return (
    <div>
      {pessoas.length ? lista(pessoas) : <MensagemVazia message="Ninguém escalado neste dia." />}
      {outrasFuncoes.length > 0 && (
        <>
          <h4 className={TITULO}>De outras funções (não contam para o contrato)</h4>
          {lista(outrasFuncoes)}
        </>
      )}
      {deFolga.length > 0 && (
        <>
          <h4 className={TITULO}>Com folga dada neste dia</h4>
          <ul className={LISTA}>
            {deFolga.map(lotacao => {
              // The name stored in the allocation comes first, then the one in the person's
              // record, and the generic word only if both are missing.
              const nome = lotacao.funcionarioNome || agenda.pessoaDe.get(lotacao.funcionarioId)?.nome || 'Colaborador'
              return (
                <li key={lotacao.id} className="flex items-center justify-between gap-3 py-2 text-sm">
                  <span id={`folga-${lotacao.id}`}>{nome}</span>
                  {pode.editar && data >= hoje && (
                    <Botao
                      variante="escritorio"
                      aria-describedby={`folga-${lotacao.id}`}
                      onClick={() => dia.retirarFolga(lotacao, nome)}
                    >
                      Desfazer a folga
                    </Botao>
                  )}
                </li>
              )
            })}
          </ul>
        </>
      )}
    </div>
  )
}
