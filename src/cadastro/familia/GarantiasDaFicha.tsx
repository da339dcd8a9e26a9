/*
 * Edits the facts that give a person protection from dismissal, such as a birth or the end of a
 * mandate, and shows until when they hold. Only the kind and the date of a fact are kept in the
 * form, under estabilidades; end dates and remaining days are recomputed at each render by
 * garantiasLegaisAtivas. That function is used twice: with the whole list for the counter and the
 * legal grounds, and with one fact at a time for the badge in its row. Changes go back to the
 * record as a complete new list.
 */
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { BotaoAdicionar, BotaoRemover } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import type { PropsDaAba } from '../ficha/tipos'
import {
  type FatoDeGarantia,
  GARANTIAS_DA_FICHA,
  GARANTIAS_LEGAIS,
  garantiasLegaisAtivas,
  type TipoDeGarantia,
} from './garantiasDeEmprego'

/**
 * Passing a list of one fact gives back one guarantee or none, since no leaves are supplied. A
 * maternity fact dated 2025-01-10 runs five months, to 2025-06-10; on 2025-06-01 the badge shows
 * nine days left.
 */
function situacaoDoFato(fato: FatoDeGarantia, hoje: Dia): { tom: Tom; texto: string } {
  const { tipo, em } = fato
  const [ativa] = garantiasLegaisAtivas({ fatos: [fato], hoje })
  // An empty date also yields no active guarantee, so this test has to come before the last one,
  // or a row still being filled in would read as expired.
  if (!em) return { tom: 'neutro', texto: `informe ${GARANTIAS_LEGAIS[tipo].contadoDe}` }
  return ativa
    ? { tom: 'grave', texto: `garante até ${diaBr(ativa.ateISO)} · ${pluralizar(ativa.diasRestantes, 'dia', 'dias')}` }
    : { tom: 'neutro', texto: 'garantia já vencida' }
}

interface PropsDasGarantias {
  fatos: readonly FatoDeGarantia[]
  /**
   * One day serves the counter and the row badges, so they cannot disagree about what is still
   * active.
   */
  dia: string
  aoMudar: (fatos: FatoDeGarantia[]) => void
}

/** Os fatos de que saem as garantias de emprego: até quando cada uma vale é conta do sistema. */
function CaixaDasGarantias({ fatos, dia, aoMudar }: PropsDasGarantias) {
  // Without leaves in the request, the accident guarantee cannot appear in this count. The result
  // runs from the latest end to the earliest, which may differ from the order of the rows.
  const ativas = garantiasLegaisAtivas({ fatos, hoje: dia })
  // Facts are matched by position, and only the given part changes: choosing another kind keeps
  // the date already typed, and the end is then recomputed with the new kind's number of months.
  const mudar = (lugar: number, parte: Partial<FatoDeGarantia>) =>
    aoMudar(fatos.map((fato, i) => (i === lugar ? { ...fato, ...parte } : fato)))
  // A new fact starts as 'gestante' with no date and adds nothing to the counter until a date is
  // given. Two active facts may share a kind, hence the position in the key of the legal grounds.
  return (
    <SecaoDoFormulario
      id="garantias"
      titulo="Garantia de emprego"
      acoes={
        ativas.length > 0 && <Selo tom="grave">{pluralizar(ativas.length, 'garantia ativa', 'garantias ativas')}</Selo>
      }
      descricao={
        <>
          Guarde o <b>fato</b> — a data do parto, o fim do mandato — e o sistema calcula até quando. Desligar quem tem
          garantia gera reintegração ou o pagamento de todo o período que faltava. A do <b>acidente de trabalho</b> não
          entra aqui: ela sai sozinha das ausências.
        </>
      }
    >
      {fatos.length > 0 && (
        <ul className="divide-y divide-slate-200 rounded-lg border border-slate-200">
          {fatos.map((fato, i) => {
            const { tom, texto } = situacaoDoFato(fato, dia)
            // The label of the date field follows the chosen kind: the date of birth for one, the
            // end of the mandate for the others.
            const { contadoDe } = GARANTIAS_LEGAIS[fato.tipo]
            return (
              <li key={i} className="flex flex-wrap items-center gap-x-4 gap-y-2 p-3">
                <div className="w-52 max-sm:w-full">
                  <Selecao
                    aria-label="Motivo da garantia"
                    value={fato.tipo}
                    aoEscolher={tipo => mudar(i, { tipo: tipo as TipoDeGarantia })}
                    opcoes={GARANTIAS_DA_FICHA.map(tipo => ({ id: tipo, nome: GARANTIAS_LEGAIS[tipo].rotulo }))}
                  />
                </div>
                <div className="w-44 max-sm:w-full" title={`Informe ${contadoDe}`}>
                  <CampoData aria-label={`Informe ${contadoDe}`} value={fato.em} aoMudar={em => mudar(i, { em })} />
                </div>
                <span className="ml-auto flex items-center gap-2">
                  <Selo tom={tom}>{texto}</Selo>
                  <BotaoRemover
                    aria-label={`Remover a ${i + 1}ª garantia`}
                    onClick={() => aoMudar(fatos.filter((_, j) => j !== i))}
                  />
                </span>
              </li>
            )
          })}
        </ul>
      )}
      <BotaoAdicionar onClick={() => aoMudar([...fatos, { tipo: 'gestante', em: '' }])}>
        Registrar garantia
      </BotaoAdicionar>
      {ativas.map(({ tipo, base }, i) => (
        <p key={`${tipo}-${i}`} className="text-xs text-slate-600">
          {base}
        </p>
      ))}
    </SecaoDoFormulario>
  )
}

/**
 * A record without the list is treated as having none, and the first addition creates it.
 */
export const GarantiasDaFicha = ({ ficha }: PropsDaAba) => (
  <SecaoDaPagina>
    <fieldset disabled={!ficha.pode.editar}>
      <CaixaDasGarantias
        fatos={ficha.form.estabilidades ?? []}
        dia={hoje()}
        aoMudar={estabilidades => ficha.mudar({ estabilidades })}
      />
    </fieldset>
  </SecaoDaPagina>
)
