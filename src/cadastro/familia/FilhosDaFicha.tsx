/*
 * Shows the family-allowance section of a person's record: a birth date and a disability mark per
 * child, a badge telling how the child stands this month, and the month's amount. The pay used in
 * the calculation comes from the form as it stands, unsaved edits included, so the amount follows
 * the salary while it is typed. Nothing is stored here: the controls build a new list of children
 * and hand it to the record's change function, and the next render recomputes everything from it.
 * Two rules outside the calculation, being an employee and having pay, can still withhold the
 * quota.
 */
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { hoje } from '@/data/calendario/fuso'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { BotaoAdicionar, BotaoRemover, LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { remuneracaoContratual } from '@/folha/adicionais/remuneracaoContratual'
import {
  daCota,
  type FaixaDoSalarioFamilia,
  type FilhoDoSalarioFamilia,
  IDADE_LIMITE_DO_SALARIO_FAMILIA,
  idadeNaCompetencia,
  salarioFamiliaDoMes,
} from '@/folha/familia/salarioFamilia'
import { fichaComoEsta } from '../ficha/fichaComoEsta'
import type { FichaAberta, PropsDaAba } from '../ficha/tipos'
import { ehEmpregado } from '../vinculo'

/**
 * The order of the tests matters: a child without a computable age, then one not yet born, must be
 * set aside before the age is written out in years.
 */
function situacaoDoFilho(filho: FilhoDoSalarioFamilia, competencia: string): { tom: Tom; texto: string } {
  const idade = idadeNaCompetencia(filho.nascimento, competencia)
  // In JavaScript null < 0 is false, so a missing age would slip past the next test and reach the
  // text as if it were a number.
  if (idade === null) return { tom: 'neutro', texto: 'data incompleta' }
  if (idade < 0) return { tom: 'neutro', texto: 'ainda não nasceu' }
  const anos = pluralizar(idade, 'ano', 'anos')
  // The whole child goes in, not just the age computed above: the invalido mark lifts the age
  // limit, so age alone cannot settle the question.
  return daCota(filho, competencia)
    ? { tom: 'ok', texto: `${anos} · gera cota` }
    : { tom: 'neutro', texto: `${anos} · a cota já parou` }
}

interface PropsDosFilhos {
  filhos: readonly FilhoDoSalarioFamilia[]
  /**
   * Year and month only, as in '2025-03'; the ages and the amount are both worked out for this
   * same month.
   */
  competencia: string
  remuneracaoCentavos: number
  faixaDaEmpresa: FaixaDoSalarioFamilia | null | undefined
  /** Por que, com filhos ou sem eles, a folha não lhe paga a cota; vazio, se paga. */
  foraDaFolha: string
  /**
   * Receives the complete new list, which replaces the old one; it is not a patch for one child.
   */
  aoMudar: (filhos: FilhoDoSalarioFamilia[]) => void
}

/** A data de nascimento de cada filho; a cota de cada mês sai dela. */
function CaixaDosFilhos({
  filhos,
  competencia,
  remuneracaoCentavos,
  faixaDaEmpresa,
  foraDaFolha,
  aoMudar,
}: PropsDosFilhos) {
  // The data source comes from a hook called inside the argument, so this line must run on every
  // render and cannot move below a condition or an early return.
  const doMes = salarioFamiliaDoMes({ competencia, remuneracaoCentavos, faixaDaEmpresa, filhos }, useFonteDaBase())
  // The calculation knows nothing of foraDaFolha, so it may grant a quota that payroll will not
  // pay. A non-empty reason overrides it: the badge says there is no quota, and the notice shows
  // that reason before the calculation's own explanation.
  const temDireito = doMes.temDireito && !foraDaFolha
  // Children carry no id, so position identifies them. With two children, mudar(1, { invalido:
  // true }) copies the second with the mark set and keeps the first object as it was; the received
  // list is read-only and is not altered.
  const mudar = (lugar: number, parte: Partial<FilhoDoSalarioFamilia>) =>
    aoMudar(filhos.map((filho, i) => (i === lugar ? { ...filho, ...parte } : filho)))
  // The explanation for a missing quota needs at least one child in the list, while the
  // calculation's warnings appear even when the list is empty.
  return (
    <SecaoDoFormulario
      id="salario-familia"
      titulo="Filhos — salário-família"
      acoes={
        <Selo tom={temDireito ? 'ok' : 'neutro'}>
          {temDireito ? `${formatarCentavos(doMes.centavos)} neste mês` : 'sem cota neste mês'}
        </Selo>
      }
      descricao={
        <>
          A empresa paga a cota no holerite e <b>deduz da GPS</b> do mesmo mês. Guarde a data de nascimento, não a
          quantidade: a cota para sozinha quando o filho completa {IDADE_LIMITE_DO_SALARIO_FAMILIA}.
        </>
      }
    >
      {filhos.length > 0 && (
        <ul className="divide-y divide-slate-200 rounded-lg border border-slate-200">
          {filhos.map((filho, i) => {
            const { tom, texto } = situacaoDoFilho(filho, competencia)
            return (
              <li key={i} className="flex flex-wrap items-center gap-x-4 gap-y-1 p-3">
                <CampoData
                  aria-label={`Nascimento do ${i + 1}º filho`}
                  className="w-44 max-sm:w-full"
                  value={filho.nascimento}
                  aoMudar={nascimento => mudar(i, { nascimento })}
                />
                <LinhaDeMarcar checked={filho.invalido === true} aoMudar={invalido => mudar(i, { invalido })}>
                  inválido (sem limite de idade)
                </LinhaDeMarcar>
                <span className="ml-auto flex items-center gap-2">
                  <Selo tom={tom}>{texto}</Selo>
                  <BotaoRemover
                    aria-label={`Remover o ${i + 1}º filho`}
                    onClick={() => aoMudar(filhos.filter((_, j) => j !== i))}
                  />
                </span>
              </li>
            )
          })}
        </ul>
      )}
      <BotaoAdicionar onClick={() => aoMudar([...filhos, { nascimento: '', invalido: false }])}>
        Acrescentar filho
      </BotaoAdicionar>
      {filhos.length > 0 && !temDireito && <Aviso>{foraDaFolha || doMes.explicacao}</Aviso>}
      {doMes.avisos.map(aviso => (
        <Aviso key={aviso} gravidade="impede">
          {aviso}
        </Aviso>
      ))}
      <p className="text-xs text-slate-600 tabular-nums">
        Tabela em uso: teto {formatarCentavos(doMes.tetoCentavos)} · cota {formatarCentavos(doMes.cotaUnitariaCentavos)}
      </p>
    </SecaoDoFormulario>
  )
}

/** O que a ficha diz agora, com o que ainda não foi salvo. */
const useRemuneracaoNoFormulario = (ficha: FichaAberta): number =>
  remuneracaoContratual(fichaComoEsta(ficha), ficha.parametros, null, hoje(), useFonteDaBase()).centavos

export function FilhosDaFicha({ ficha }: PropsDaAba) {
  const remuneracaoCentavos = useRemuneracaoNoFormulario(ficha)
  // Zero pay yields the reason and other pay yields the empty string, which CaixaDosFilhos reads
  // as nothing standing in the way.
  const semSalario = remuneracaoCentavos ? '' : 'Sem salário na ficha, não há cota a pagar.'
  // The employment test comes first, so someone who is not an employee sees that reason even with
  // no salary. The month is cut from today's date: '2025-03-14' becomes '2025-03'. Disabling the
  // fieldset disables the native controls inside it.
  return (
    <SecaoDaPagina>
      <fieldset disabled={!ficha.pode.editar}>
        <CaixaDosFilhos
          filhos={ficha.form.filhosSalarioFamilia ?? []}
          competencia={hoje().slice(0, 7)}
          remuneracaoCentavos={remuneracaoCentavos}
          faixaDaEmpresa={ficha.parametros.salarioFamilia}
          foraDaFolha={ehEmpregado(ficha.form) ? semSalario : 'O salário-família é só de quem é empregado.'}
          aoMudar={filhosSalarioFamilia => ficha.mudar({ filhosSalarioFamilia })}
        />
      </fieldset>
    </SecaoDaPagina>
  )
}
