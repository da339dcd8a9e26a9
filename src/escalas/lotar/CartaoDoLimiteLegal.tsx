/*
 * Turns a computed plan about the weekly hour limit into a collapsible alert with up to three
 * sections: groups whose shift only has to end earlier, groups that must change schedule, and
 * assignments with no proposal. The card saves nothing. A click builds a batch proposal from the
 * group and hands it to the aoPropor callback, so the parent decides what to open. The first two
 * sections share one row component and differ in sentence, button label and proposal builder.
 */
import { memo, type ReactNode } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { AlertaRecolhivel } from '@/data/ui/avisos/AlertaRecolhivel'
import { Botao } from '@/data/ui/pagina/Botao'
import { horasEmTexto } from '../jornada/horas'
import { descricaoDaJornada } from '../jornada/trocaDeEscala'
import {
  type GrupoAcimaDoLimite,
  type GrupoSemOsRepousos,
  type PlanoDoLimiteLegal,
  type PropostaDeLote,
  propostaDeEscala,
  propostaDeHorario,
} from './limiteLegal'

interface Props {
  plano: PlanoDoLimiteLegal
  /** As lotações em posto de contrato em vigor. */
  contratadas: ReadonlySet<string>
  aoPropor: (proposta: PropostaDeLote) => void
}

interface PropsDoGrupo extends Pick<Props, 'contratadas'> {
  grupo: GrupoAcimaDoLimite | GrupoSemOsRepousos
  acao: string
  aoAgir: () => void
  children: ReactNode
}

function Grupo({ grupo, contratadas, acao, aoAgir, children }: PropsDoGrupo) {
  // Two fields are renamed here because descricaoDaJornada takes horaEntrada and horaSaida, while
  // the group calls them entrada and saidaAtual.
  const { tipoJornada, entrada: horaEntrada, saidaAtual: horaSaida, intervaloMin, escalaIds, pessoas } = grupo
  // Counts the group's assignments that sit in a contracted post. With escalaIds a, b, c and
  // contratadas holding b and c the result is 2 and the plural sentence shows; with 0 the sentence
  // is left out.
  const noCliente = escalaIds.filter(id => contratadas.has(id)).length
  return (
    <li className="flex flex-wrap items-center gap-x-3 gap-y-1.5 py-2">
      <p className="min-w-0 flex-1 basis-64 text-slate-600">
        <span className="block font-medium text-slate-900">
          {descricaoDaJornada({ tipoJornada, horaEntrada, horaSaida })},{' '}
          {intervaloMin === null ? 'intervalo presumido' : `${intervaloMin} min de intervalo`} ·{' '}
          {pluralizar(pessoas, 'pessoa', 'pessoas')}
        </span>
        {children}{' '}
        {noCliente > 0 &&
          `${pluralizar(noCliente, 'está', 'estão')} em posto com contrato em vigor: combine com o cliente.`}
      </p>
      <Botao variante="escritorio" onClick={aoAgir}>
        {acao}
      </Botao>
    </li>
  )
}

/**
 * An empty list makes the whole expression false, which React renders as nothing, so a title never
 * stands without rows. The length test needs children to be an array, so pass a single map
 * expression and no loose siblings.
 */
const Parte = ({ titulo, apoio, children }: { titulo: string; apoio?: string; children: readonly ReactNode[] }) =>
  children.length > 0 && (
    <section>
      <h2 className="text-xs font-semibold text-slate-600">{titulo}</h2>
      {apoio && <p className="mt-1 text-xs leading-4 text-slate-600">{apoio}</p>}
      <ul className="divide-y divide-slate-100">{children}</ul>
    </section>
  )

export const CartaoDoLimiteLegal = memo(({ plano, contratadas, aoPropor }: Props) => {
  const { vigenteDe, limiteSemanalHoras, grupos, mudarDeEscala, semProposta } = plano
  // A group adds as many assignments as it has ids, while an entry without a proposal is one
  // assignment, hence the starting value. Groups of 3 and 2 ids plus 1 entry without a proposal
  // give 6.
  const lotacoes = [...grupos, ...mudarDeEscala].reduce(
    (soma, { escalaIds }) => soma + escalaIds.length,
    semProposta.length,
  )
  if (!lotacoes) return null
  return (
    <AlertaRecolhivel
      titulo="Ajustar as escalas ao limite"
      resumo={`${pluralizar(lotacoes, 'lotação não cabe', 'lotações não cabem')} nas ${limiteSemanalHoras} horas com dois repousos, que valem a partir de ${diaBr(vigenteDe)}. Nada muda sem você aplicar.`}
    >
      <div className="flex flex-col gap-3">
        <Parte titulo="Basta sair mais cedo">
          {grupos.map(grupo => (
            <Grupo
              key={grupo.chave}
              grupo={grupo}
              contratadas={contratadas}
              acao="Revisar o horário"
              aoAgir={() => aoPropor(propostaDeHorario(grupo))}
            >
              São {horasEmTexto(grupo.cargaAtualMin)} por dia, {grupo.excessoMin} min a mais. Saindo às{' '}
              {grupo.saidaNova}, ficam {horasEmTexto(grupo.cargaNovaMin)}.
            </Grupo>
          ))}
        </Parte>
        <Parte titulo="É preciso mudar a escala" apoio={mudarDeEscala[0]?.aviso}>
          {mudarDeEscala.map(grupo => (
            <Grupo
              key={grupo.chave}
              grupo={grupo}
              contratadas={contratadas}
              acao="Mudar para 5x2"
              aoAgir={() => aoPropor(propostaDeEscala(grupo))}
            >
              A escala {grupo.motivo}. Proposta: 5x2 com folga no sábado e no domingo
              {grupo.propostaSaida && `, saindo às ${grupo.propostaSaida}`}.
            </Grupo>
          ))}
        </Parte>
        <Parte titulo="Sem proposta">
          {semProposta.map(({ escalaId, funcionarioNome, motivo }) => (
            <li key={escalaId} className="py-2 text-slate-600">
              <span className="font-medium text-slate-900">{funcionarioNome}</span>: {motivo}.
            </li>
          ))}
        </Parte>
      </div>
    </AlertaRecolhivel>
  )
})
