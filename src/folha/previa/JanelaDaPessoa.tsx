/*
 * Shows one person's month in a window: warnings, net pay and company cost, the lines behind them,
 * and the actions on that person. The row supplies the result to display, while linha.agora
 * carries today's calculation, which may differ from a closed one or be absent. Amounts stay in
 * centavos until they are formatted. Férias, contracheque, lançamentos and fechamento appear only
 * once previa has its checkup; the values themselves don't wait for it.
 */
import { mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Janela } from '@/data/ui/janelas/Janela'
import { mudancasDeEscalaNoMes } from '@/escalas/jornada/trocaDeEscala'
import type { HoraExtraDoMes } from '../adicionais/horaExtra'
import { proventosSoDoLiquido } from '../calculo/resultado'
import { type LinhaDoResumo, resumoDoResultado } from '../calculo/resumoDoResultado'
import type { ResultadoDaFolha } from '../calculo/tipos'
import { lotacaoDaFolha } from '../calculo/trabalhoDoMes'
import { ContrachequeDaPessoa, FeriasDaPessoa } from '../contracheques/janelas/ContrachequeDaPessoa'
import { FechamentoDaPessoa } from '../fechamento/fechar/FechamentoDaPessoa'
import { LancamentosDaPessoa } from '../lancamentos/janelas/LancamentosDaPessoa'
import { type LinhaDaPrevia, pontosAConferir } from './lista/linhasDaPrevia'
import { comoFoiCalculado } from './pessoa/comoFoiCalculado'
import { CartaoDeValor, QuadroDeValores } from './pessoa/valores'
import { SecaoRecolhivel } from './SecaoRecolhivel'
import type { Previa, PreviaEmConta } from './tipos'

/**
 * Drops the zero amounts, so a box lists only what applies to the person. Negative ones stay.
 */
const comValor = (linhas: [string, number][]): LinhaDoResumo[] =>
  linhas.filter(([, centavos]) => centavos).map(([rotulo, centavos]) => ({ rotulo, centavos }))

function custoDaEmpresa(r: ResultadoDaFolha): LinhaDoResumo[] {
  // custoTotal already includes these four, so Remuneração is what remains after them. With a
  // total of 5000, FGTS 240, INSS 800, provisões 500 and benefícios 300, the charges are 1840 and
  // Remuneração is 3160.
  const encargos = r.fgts + r.inssPatronal + r.provisoes + r.custoBeneficios
  const partes = comValor([
    ['Remuneração', r.custoTotal - encargos],
    ['FGTS', r.fgts],
    [r.inssPatronalEstimado ? 'INSS patronal (estimado)' : 'INSS patronal', r.inssPatronal],
    ['Provisões de 13º e férias', r.provisoes],
    ['Benefícios', r.custoBeneficios],
  ])
  // Added after comValor, so the total shows even when it is zero. The lines above it add up to
  // exactly this value.
  return [...partes, { rotulo: 'Custo total', centavos: r.custoTotal, total: true }]
}

function ValoresDaPessoa({ linha }: { linha: LinhaDaPrevia }) {
  const { r, faltas } = linha
  // Passes labels carrying this person's figures. A full month of 30 avos reads just "Salário",
  // while 20 gives "Salário (20/30 avos)".
  const { proventos, descontos } = resumoDoResultado(r, {
    salario: r.avosPagos < 30 ? `Salário (${r.avosPagos}/30 avos)` : 'Salário',
    periculosidade: `Periculosidade (${r.percentuais.periculosidade}%)`,
    insalubridade: `Insalubridade (${r.percentuais.insalubridade}%)`,
    horaExtra: 'Hora extra',
    noturno: 'Adicional noturno',
    faltas: `Faltas (${faltas})`,
  })
  // These two go in a box of their own, apart from the proventos, and the box disappears when both
  // are zero.
  const aParte = comValor([
    ['Salário-família', r.salarioFamilia],
    ['Lançamentos só no líquido', proventosSoDoLiquido(r)],
  ])
  return (
    <>
      <div className="grid grid-cols-2 gap-3">
        <CartaoDeValor rotulo="Líquido a receber" centavos={r.liquido} cor="verde" />
        <CartaoDeValor rotulo="Custo da empresa" centavos={r.custoTotal} />
      </div>
      <div className="grid gap-3 sm:grid-cols-2">
        <QuadroDeValores titulo="Proventos" linhas={proventos} cor="verde" />
        <QuadroDeValores titulo="Descontos" linhas={descontos} cor="vermelho" />
        <QuadroDeValores titulo="Custo" linhas={custoDaEmpresa(r)} />
        {aParte.length > 0 && <QuadroDeValores titulo="Somam ao líquido, sem impostos" linhas={aParte} />}
      </div>
      <SecaoRecolhivel titulo="Como este valor foi calculado">
        {comoFoiCalculado(linha).map(({ rotulo, centavos, como }, i) => (
          <p key={i} className="flex justify-between gap-3">
            <span className="min-w-0">
              <b className="font-medium">{rotulo}</b>
              <span className="block text-xs text-slate-600">{como}</span>
            </span>
            <span className="shrink-0 tabular-nums">{formatarCentavos(centavos)}</span>
          </p>
        ))}
        {r.inssPatronalEstimado && <p className="text-xs text-slate-600">{r.inssPatronalEstimado}</p>}
      </SecaoRecolhivel>
    </>
  )
}

function ExtraPeloTetoDoMes({ extra }: { extra: HoraExtraDoMes }) {
  // Either comparison may be missing and then adds nothing; with no text from both, the section
  // isn't drawn. Each text also serves as its React key.
  const comparacoes = [extra.comparacaoMensal, extra.comparacaoMediaDoDecreto].flatMap(uma => uma?.explicacao ?? [])
  if (!comparacoes.length) return null
  return (
    <SecaoRecolhivel titulo="12x36: a hora extra pelo teto do mês, só para comparar">
      {comparacoes.map(texto => (
        <p key={texto}>{texto}</p>
      ))}
    </SecaoRecolhivel>
  )
}

interface Props {
  previa: Previa | PreviaEmConta
  linha: LinhaDaPrevia
  aoFechar: () => void
}

export function JanelaDaPessoa({ previa, linha, aoFechar }: Props) {
  // r is what the window displays, and for a frozen row that is what was paid. pessoa is the
  // calculation of today, used for the divergence notice and for the parts that need live data; it
  // is empty when the person left the calculation after the closing.
  const { func, r, congelada, agora: pessoa } = linha
  // O que se faz com a conta de uma pessoa espera pela de todas.
  const inteira = previa.checkup ? previa : null
  // A closed month gets no such warnings, nor does a row without a current calculation. The Set
  // removes repeats between the two sources, which matters because the text is the React key.
  const avisos = congelada || !pessoa ? [] : [...new Set([...pontosAConferir(pessoa), ...r.avisos])]
  // Falsy when the month is frozen, the context hasn't arrived or the person is gone, and then no
  // change of escala is announced.
  const lotacao = !congelada && previa.contexto && pessoa && lotacaoDaFolha(previa.contexto, pessoa.func)
  const mudancas = lotacao ? mudancasDeEscalaNoMes(lotacao, previa.competencia).join(' ') : ''
  // Missing parts, such as a person without cargo, are filtered out before joining, so no stray
  // separator appears.
  const subtitulo = [func.cargo, linha.postoNome, mesBr(previa.competencia), congelada ? 'como foi fechado' : 'prévia']
  return (
    <Janela open size="lg" aoFechar={aoFechar} title={func.nome} subtitulo={subtitulo.filter(Boolean).join(' · ')}>
      <div className="space-y-3">
        {linha.marcadores.includes('divergencia') && (
          <Aviso>
            {pessoa
              ? `A conta de hoje dá um líquido de ${formatarCentavos(pessoa.r.liquido)}.`
              : 'Esta pessoa saiu da conta depois do fechamento.'}{' '}
            Abaixo está o que foi pago, e isso não muda.
          </Aviso>
        )}
        {avisos.map(aviso => (
          <Aviso key={aviso}>{aviso}</Aviso>
        ))}
        {mudancas && <Aviso gravidade="info">{mudancas}</Aviso>}
        {inteira && <FeriasDaPessoa previa={inteira} linha={linha} />}
        <ValoresDaPessoa linha={linha} />
        {pessoa && !congelada && <ExtraPeloTetoDoMes extra={pessoa.extra} />}
        {inteira && <ContrachequeDaPessoa previa={inteira} linha={linha} />}
        {inteira && pessoa && <LancamentosDaPessoa previa={inteira} pessoa={pessoa} />}
        {inteira && <FechamentoDaPessoa previa={inteira} linha={linha} />}
      </div>
    </Janela>
  )
}
