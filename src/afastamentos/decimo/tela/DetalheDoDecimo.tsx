/*
 * Explains one person's 13º from the months that count down to the two instalments. The amounts
 * come ready in the item's result; the only thing worked out here is the mark of each month, from
 * the contract dates, leaves and absences in the input. Notices from the calculation and from the
 * item are gathered at the end.
 */
import { ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { Valores } from '@/data/ui/pagina/Valores'
import type { PostoDaPessoa } from '@/escalas/jornada/lotacao'
import { MESES_DO_ANO, mesesDeContrato, nomeDoMes } from '@/folha/decimo/avos'
import type { EntradaDoDecimo } from '@/folha/decimo/calcularDecimo'
import type { ItemDoDecimo } from '../itensDoDecimo'

const SEM_AVO = 'bg-slate-100 text-slate-600 line-through'

/**
 * The order of the checks is the order of precedence: leave, then absences, then the contract
 * dates. A month with both leave and many absences therefore shows the leave as the reason.
 */
function marcaDoMes(entrada: EntradaDoDecimo, numero: number) {
  const { ano, admissao, desligamento, mesesSemAvo, afastamentos = [] } = entrada
  // The zero padding lets months be compared as text: `2025-03` sorts before `2025-10`, which
  // `2025-3` would not.
  const mes = `${ano}-${String(numero).padStart(2, '0')}`
  // A missing or invalid date becomes null and its limit is simply not applied.
  const [entrou, saiu] = [admissao, desligamento].map(dia => (ehDiaIso(dia) ? dia.slice(0, 7) : null))
  if (mesesDeContrato(entrada).afastados.includes(numero)) {
    // One INSS leave with days in this month is enough for the INSS text, even if another kind of
    // leave falls in the same month.
    const doInss = afastamentos.some(({ tipo, dias }) => tipo === 'inss' && dias[numero])
    return { dica: doInss ? 'o INSS paga o abono deste mês' : 'licença sem salário: não gera avo', cor: SEM_AVO }
  }
  if (mesesSemAvo?.includes(numero)) return { dica: '15 faltas ou mais no mês: não gera avo', cor: SEM_AVO }
  if (entrou && mes < entrou) return { dica: 'antes da admissão', cor: SEM_AVO }
  if (saiu && mes > saiu) return { dica: 'depois do desligamento', cor: SEM_AVO }
  // For an admission on 2025-03-20, February is struck through, March is amber and April green.
  // Amber leaves the 15-day question open; the number of avos in the title comes from `r.avos`,
  // not from these marks.
  return mes === entrou || mes === saiu
    ? { dica: 'gera avo se trabalhou 15 dias ou mais no mês', cor: 'bg-amber-50 text-amber-900' }
    : { dica: 'gera avo', cor: 'bg-emerald-50 text-emerald-800' }
}

function rotuloDoIrrf({ r, entrada: { dependentesIrrf } }: ItemDoDecimo): string {
  // The simplified deduction is tested first because dependants are not deducted alongside it;
  // naming them there would explain the tax wrongly.
  if (r.irrfCaminho === 'simplificado') return 'IRRF sobre o 13º (desconto simplificado)'
  return dependentesIrrf ? `IRRF sobre o 13º (deduz ${dependentesIrrf} dependente(s))` : 'IRRF sobre o 13º'
}

export function DetalheDoDecimo({ item, lotacao }: { item: ItemDoDecimo; lotacao?: PostoDaPessoa }) {
  const { func, entrada, r, desligado, brutoDeHojeCentavos } = item
  // Absent pieces stay as falsy values and are filtered out when joined, so no stray separator is
  // left.
  const quem = [
    func.cargo || 'Sem cargo',
    lotacao?.postoNome,
    lotacao?.clienteNome,
    entrada.admissao && `admissão ${diaBr(entrada.admissao)}`,
    desligado && entrada.desligamento && `desligado em ${diaBr(entrada.desligamento)}`,
  ]
  // The test is against undefined, not falsiness: a present-day gross of zero still differs from
  // the closed one and has to be shown. The texts also serve as React keys, so two equal notices
  // would clash.
  const avisos = [
    ...(brutoDeHojeCentavos === undefined
      ? []
      : [
          `Os valores são os do 13º fechado. Com o cadastro e o ponto de hoje, o bruto seria ${formatarCentavos(brutoDeHojeCentavos)}. O que um aumento deve por este 13º acerta-se na Pré-folha de dezembro, depois de fechada, em "Corrigir sem reabrir"; o que as horas de dezembro mudam, reabrindo o 13º completo.`,
        ]),
    ...(item.licencaTardia ? [item.licencaTardia] : []),
    ...r.avisos,
    ...item.avisos,
  ]
  const nasFerias = r.adiantadoNasFeriasCentavos
  // Rows that apply only to some people pass `false` in place of a text when the amount is zero:
  // the holiday advance, the balance to deduct and the maternity refund. INSS and IRRF are
  // formatted even at zero. With a holiday advance the label of the first instalment changes too,
  // since the amount is then less than half.
  return (
    <>
      <p className="text-sm text-slate-600">{quem.filter(Boolean).join(' · ')}</p>
      <BlocoDaJanela titulo={`Os avos de ${entrada.ano}: ${r.avos} de 12`}>
        <ul className="grid grid-cols-6 gap-1 sm:grid-cols-12">
          {MESES_DO_ANO.map(mes => {
            const { dica, cor } = marcaDoMes(entrada, mes)
            return (
              <li key={mes} title={dica} className={`rounded py-1 text-center text-xs font-medium ${cor}`}>
                {nomeDoMes(mes)}
                <span className="sr-only">: {dica}</span>
              </li>
            )
          })}
        </ul>
        <p className="mt-2 text-sm text-slate-600">{r.explicacao}</p>
      </BlocoDaJanela>
      <BlocoDaJanela titulo="A base">
        <Valores
          linhas={[
            ['Remuneração de dezembro', formatarCentavos(entrada.remuneracaoCentavos)],
            ['Média dos variáveis do ano', formatarCentavos(entrada.mediaVariaveisCentavos ?? 0)],
            ['13º bruto', formatarCentavos(r.brutoCentavos), true],
          ]}
        />
      </BlocoDaJanela>
      <BlocoDaJanela titulo="As parcelas">
        <Valores
          linhas={[
            ['Já adiantado nas férias', nasFerias > 0 && formatarCentavos(nasFerias)],
            [
              nasFerias ? '1ª parcela (a metade menos o das férias)' : '1ª parcela (metade, sem desconto)',
              formatarCentavos(r.primeiraParcelaAPagarCentavos),
              true,
            ],
            ['INSS sobre o 13º', `− ${formatarCentavos(r.inssCentavos)}`],
            [rotuloDoIrrf(item), `− ${formatarCentavos(r.irrfCentavos)}`],
            ['2ª parcela', formatarCentavos(r.segundaParcelaAPagarCentavos), true],
            [
              'Saldo a descontar (a folha seguinte desconta)',
              r.aDescontarDepoisCentavos > 0 && formatarCentavos(r.aDescontarDepoisCentavos),
            ],
            ['FGTS (empresa recolhe)', formatarCentavos(r.fgtsCentavos)],
            [
              'Volta na guia, pela licença-maternidade',
              r.maternidadeCentavos > 0 && formatarCentavos(r.maternidadeCentavos),
            ],
          ]}
        />
      </BlocoDaJanela>
      {avisos.length > 0 && (
        <Aviso className="mt-4">
          <ul className="list-disc space-y-1 pl-4">
            {avisos.map(aviso => (
              <li key={aviso}>{aviso}</li>
            ))}
          </ul>
        </Aviso>
      )}
    </>
  )
}
