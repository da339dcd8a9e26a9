/*
 * Turns gaps and oddities in people's records into check-up entries. `doCadastro` looks at who was
 * left out of the payroll and at values that deserve a second look, while `doQueFaltaDizer` looks
 * at questions the record leaves unanswered for people who are being paid. Some entries bring
 * their list of cases ready; those with a `caso` function are asked about each person later, by
 * `conferir`.
 */
import { oQueFaltaDizer } from '@/beneficios/oQueFaltaDizer'
import { parametrosDoPedidoBeneficio } from '@/beneficios/parametros/parametrosDoPedidoBeneficio'
import { ehEmpregado } from '@/cadastro/vinculo'
import { ultimoDiaDoMes } from '@/data/calendario/dias'
import { emLista, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { DESLIGADO_SEM_DATA } from '../../calculo/calcularMes'
import { constaNaFolha } from '../../calculo/constaNaFolha'
import { recebeOQueSeVendeu } from '../riscoPorPagar'
import { type Conferencias, comONome } from './conferencia'

/** O que na ficha deixa alguém fora da folha, ou lhe dá uma conta que só quem conhece a pessoa confere. */
export const doCadastro: Conferencias = (contexto, { deFora }) => {
  // The check for a missing company goes through `quadro`, the full set of records, because
  // someone outside every company's payroll would not be found among the people calculated.
  const { quadro, config, semEmpresa } = contexto
  const { vtAcimaDoSalarioPct } = parametrosDoPedidoBeneficio(config)
  // The exclusion reason splits `deFora` in two: a dismissal without a date is a warning to be
  // corrected, and any other reason becomes a plain note.
  const semData = deFora.filter(({ motivo }) => motivo === DESLIGADO_SEM_DATA)
  const deOutroVinculo = deFora.filter(({ motivo }) => motivo !== DESLIGADO_SEM_DATA)
  return [
    {
      nivel: 'ressalva',
      chave: 'sem-data-de-saida',
      casos: semData.map(({ func }) => func.nome),
      oQue: 'fora da folha: desligamento sem data de saída na ficha',
    },
    {
      nivel: 'ressalva',
      chave: 'sem-empresa',
      casos: [...quadro.values()]
        .filter(ficha => semEmpresa(ficha) && ehEmpregado(ficha) && constaNaFolha(contexto, ficha))
        .map(({ nome }) => nome),
      oQue: 'sem empresa na ficha, fora da folha de todas',
    },
    {
      nivel: 'nota',
      chave: 'vt-acima-do-salario',
      // Multiplying both sides avoids a division. With a limit of 6, a salary of 200000 and a
      // voucher of 13000 compare 1300000 with 1200000 and are reported; exactly at the limit they
      // are not. A missing or zero salary is skipped.
      caso: ({ beneficios: { vt }, salarioContratualCentavos: salario }) =>
        !!salario &&
        vt.brutoCentavos * 100 > salario * vtAcimaDoSalarioPct &&
        `(${formatarCentavos(vt.brutoCentavos)})`,
      oQue: `com vale-transporte acima de ${vtAcimaDoSalarioPct}% do salário: confira o endereço e a rota — pode estar certo`,
    },
    {
      nivel: 'ressalva',
      chave: 'media-da-licenca',
      // Null means there is nothing to report, whereas 0 is a real answer and shows as "(nenhum)",
      // so the test must be against null and not for truthiness.
      caso: ({ mediaDaLicencaSoDe: meses }) =>
        meses !== null && `(${meses ? pluralizar(meses, 'mês', 'meses') : 'nenhum'})`,
      oQue: 'de licença-maternidade cuja média saiu de menos folhas fechadas do que os seis meses de antes: confira o que se pagava além do salário, e lance o que faltar',
    },
    {
      nivel: 'nota',
      chave: 'outros-vinculos',
      casos: deOutroVinculo.map(({ func, motivo }) => comONome(func.nome, motivo)),
      oQue: 'com vínculo que esta folha não paga',
    },
  ]
}

/** O que ninguém marcou na ficha a conta lê como "não": o mês fecharia certo, e a pessoa receberia a menos. */
export const doQueFaltaDizer: Conferencias = (contexto, { pessoas }) => {
  const { competencia, postos, riscos } = contexto
  const ultimoDia = ultimoDiaDoMes(competencia)
  // Worked out once per person, because both entries below read the same answers.
  const faltas = pessoas.map(pessoa => {
    const { func, postoId } = pessoa
    const posto = postos.get(postoId ?? '')
    // Someone without a known workplace is asked about with an empty context. A workplace with no
    // risk entry passes null explicitly.
    const faltam = oQueFaltaDizer(func, posto ? { posto, risco: riscos.get(posto.id) ?? null } : {}, ultimoDia)
    return { pessoa, faltam }
  })
  return [
    {
      nivel: 'ressalva',
      chave: 'risco-vendido',
      casos: faltas.flatMap(({ pessoa, faltam }) => {
        // Collects the additionals from the `risco` gaps only; other kinds of gap contribute
        // nothing.
        const vendidos = faltam.flatMap(um => (um.falta === 'risco' ? um.adicional : []))
        // A sold additional is reported only if the person's pay does not already include it, so
        // an unmarked record alone is not enough.
        const porPagar = vendidos.length > 0 && !recebeOQueSeVendeu(contexto, pessoa)
        return porPagar ? comONome(pessoa.func.nome, emLista(vendidos)) : []
      }),
      oQue: 'num posto vendido com adicional de risco, e sem ele na conta: marque-o na ficha, ou no posto se valer para todos',
    },
    {
      nivel: 'nota',
      chave: 'sem-dizer-dos-vales',
      corrigeEm: 'beneficios',
      casos: faltas.flatMap(({ pessoa, faltam }) =>
        faltam.some(({ falta }) => falta === 'vales') ? pessoa.func.nome : [],
      ),
      oQue: ['pessoa cuja ficha não diz se recebe vales', 'pessoas cuja ficha não diz se recebem vales'],
    },
  ]
}
