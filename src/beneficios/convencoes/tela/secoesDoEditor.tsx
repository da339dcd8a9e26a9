/*
 * Holds the five sections of the policy editor, mostly as lists of field descriptions that Campos
 * draws. Each section receives the whole form and hands back a whole new one through mudar. Nested
 * parts such as a meal voucher, the transport clause or the treatment of an absence are edited on
 * their own and then put back in place. The credit deadline, common to meal vouchers and
 * transport, passes through one function on its way back so that it is stored complete or as null.
 */
import { NOMES_DAS_CATEGORIAS } from '@/cadastro/cargos/categorias'
import { useConvencoes } from '@/cadastro/parametros/useConvencoes'
import { UFS } from '@/data/endereco/ufs'
import { useCollection } from '@/data/leituras/ganchos'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { BotaoAdicionar, BotaoRemover, CartaoDeLinha, LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { ROTULOS_DAS_AUSENCIAS, TRATAMENTO_PADRAO } from '../../politica/ausencias'
import { UNIDADES } from '../../politica/regras'
import type { CreditoDoBeneficio, MotivoDeAusencia, PoliticaBeneficio, RegraBeneficio } from '../../tipos'
import { TETO_LEGAL_DO_VT_PCT } from '../../transporte/regraDeDesconto'
import { caminhoDaRegra, ROTULOS_DOS_CAMPOS, regrasDe } from '../campos'
import { idUnico } from '../lista'
import { clausulaDoVt } from '../rascunhos'
import { abrangenciaDa, nomeSugerido } from '../textos'
import { type Campo, Campos } from './camposDoEditor'
import { EmpresasDoAcordo } from './pecas'

export interface PropsDaSecao {
  form: PoliticaBeneficio
  mudar: (form: PoliticaBeneficio) => void
}

/**
 * The label comes from the shared table, or is the path itself when the table lacks it. resto is
 * spread last, so a rotulo given there wins.
 */
const campo = (caminho: string, resto?: Partial<Campo>): Campo => ({
  campo: caminho,
  rotulo: comInicialMaiuscula(ROTULOS_DOS_CAMPOS[caminho] ?? caminho),
  ...resto,
})

/**
 * Shown for drafts only: once a policy is active, these fields leave the form and cannot be
 * changed in it.
 */
const IDENTIDADE = [
  campo('instrumento', { tipo: { CCT: 'Convenção coletiva', ACT: 'Acordo de empresa' } }),
  campo('categoria', { tipo: NOMES_DAS_CATEGORIAS }),
  campo('uf', { tipo: { '': 'Escolha…', ...Object.fromEntries(UFS.map(uf => [uf, uf])) }, vazio: '' }),
  campo('municipios', { tipo: 'linhas', dica: 'Um por linha. Sem nenhum, vale no estado inteiro.', inteiro: true }),
  campo('vigenteDe', { tipo: 'data', vazio: '' }),
]

export function Identificacao({ form, mudar }: PropsDaSecao) {
  const rascunho = form.situacao !== 'ativa'
  // Adds the instrument the policy already cites, in case the list of conventions does not bring
  // it. If both do, the options below are keyed by id and the two collapse into one.
  const citada = useCollection('instrumentos').data.filter(({ id }) => id === form.convencaoId)
  const cadastradas = [...citada, ...useConvencoes().convencoes]
  // A que veio de um PDF, ou foi digitada, não tem registro que a represente: o posto a escolhe por um id dela.
  const semCadastro = !!form.convencaoId && !cadastradas.some(({ id }) => id === form.convencaoId)
  // For the convention choice, "Esta mesma" takes the stored id as its key when no record has it,
  // so the select can show it as chosen. In the other cases it is offered under the policy's own
  // id.
  const campos = [
    campo('nome', {
      inteiro: true,
      vazio: '',
      dica: rascunho ? `Por exemplo: ${nomeSugerido(form)}` : abrangenciaDa(form),
    }),
    ...(rascunho ? IDENTIDADE : []),
    campo('vigenteAte', { tipo: 'data' }),
    campo('registro', { rotulo: 'Registro no Mediador' }),
    campo('sindicatoLaboral', { rotulo: 'Sindicato laboral' }),
    campo('sindicatoPatronal', { rotulo: 'Sindicato patronal' }),
    campo('convencaoId', {
      tipo: {
        '': 'Nenhuma',
        [semCadastro ? form.convencaoId! : form.id]: 'Esta mesma, fora da tabela',
        ...Object.fromEntries(cadastradas.map(({ id, nome }) => [id, nome])),
      },
      dica: 'É por ela que o posto escolhe, onde valem duas.',
    }),
  ]
  // A policy without instrumento is shown as CCT. Since Campos returns a copy of the data it was
  // given, the first edit in this section stores that value too.
  return (
    <>
      <Campos campos={campos} dados={{ ...form, instrumento: form.instrumento ?? 'CCT' }} aoMudar={mudar} />
      {form.instrumento === 'ACT' && (
        <EmpresasDoAcordo marcadas={form.empresaIds ?? []} aoMudar={empresaIds => mudar({ ...form, empresaIds })} />
      )}
    </>
  )
}

const CREDITO = [
  campo('credito.dias', { tipo: 'dias', dica: 'Até que dia do mês; mais de um, com vírgula.' }),
  campo('credito.texto', { de: 'credito.dias', vazio: '' }),
  campo('credito.clausula', { de: 'credito.dias', vazio: '' }),
]

/** O prazo do crédito existe inteiro, ou não existe. */
function comOCredito<T extends { credito?: Partial<CreditoDoBeneficio> | null }>(dados: T): T {
  // With no credit at all the data goes back untouched, so the field is not created just by
  // editing something else.
  if (!dados.credito) return dados
  const { dias = [], texto = '', clausula = '' } = dados.credito
  // Typing only day 5 stores { dias: [5], texto: '', clausula: '' }. Clearing the day while a
  // clause remains keeps the record; once all three are empty it becomes null.
  return { ...dados, credito: dias.length || texto || clausula ? { dias, texto, clausula } : null }
}

/**
 * Stands in for a missing discount, both in a new voucher and in a stored one without it, so the
 * discount fields have values to show.
 */
const SEM_DESCONTO = { modo: 'fixo', percentual: 0, arredondamento: 'comercial', clausula: '' } as const

/**
 * A function rather than a fixed list because the chosen percentage makes sense only when the
 * discount goes up to a ceiling; in fixed mode that field is left out.
 */
const camposDaRegra = ({ desconto }: RegraBeneficio): Campo[] => [
  campo('nome', { rotulo: 'Nome do vale', vazio: '' }),
  campo('tipo', { tipo: { VR: 'Vale-refeição (VR)', VA: 'Vale-alimentação (VA)' } }),
  campo('valorCentavos', { tipo: 'dinheiro' }),
  campo('unidade', { rotulo: 'Pago por', tipo: UNIDADES }),
  campo('clausula', { vazio: '' }),
  campo('desconto.modo', { tipo: { fixo: 'Fixo', ate: 'Até um teto' } }),
  campo('desconto.percentual', { rotulo: 'Desconto (%)', tipo: 'percentual', vazio: 0 }),
  ...(desconto?.modo === 'ate'
    ? [
        campo('desconto.aplicadoPct', {
          rotulo: 'Desconto escolhido (%)',
          tipo: 'percentual',
          dica: 'Vazio, vale o teto.',
        }),
      ]
    : []),
  campo('desconto.arredondamento', { tipo: { comercial: 'Comercial', paraBaixo: 'Para baixo' } }),
  campo('desconto.clausula', { vazio: '' }),
]

/**
 * Each clause hangs on the condition it justifies through de, and appears once that condition has
 * a value. The links can chain: the tolerance depends on the extra voucher, and the tolerance
 * clause depends on the tolerance.
 */
const CONDICOES = [
  campo('jornadaMinimaMin', { tipo: 'minutos', dica: 'Em minutos: um dia de até tanto não dá o vale.' }),
  campo('jornadaMinimaClausula', { de: 'jornadaMinimaMin' }),
  campo('valeExtraAcimaDeMin', { tipo: 'minutos', dica: 'Em minutos: 12 horas são 720.' }),
  campo('valeExtraClausula', { de: 'valeExtraAcimaDeMin' }),
  campo('valeExtraToleranciaMin', { tipo: 'minutos', de: 'valeExtraAcimaDeMin', dica: 'Em minutos; vazia, 10.' }),
  campo('valeExtraToleranciaClausula', { de: 'valeExtraToleranciaMin' }),
  campo('refeitorioDoTomador', {
    tipo: { '': 'A convenção não diz', dispensa: 'Dispensa o vale', naoDispensa: 'Não dispensa o vale' },
  }),
  campo('refeitorioClausula', { de: 'refeitorioDoTomador' }),
  campo('admitidosAPartirDe', { tipo: 'data' }),
  campo('admitidosClausula', { de: 'admitidosAPartirDe' }),
  campo('valorMaiorClausula', { dica: 'A que deixa o posto pagar mais.' }),
  ...CREDITO,
  campo('reservaLiberadaSemVale', { tipo: 'marca' }),
  campo('reservaLiberadaClausula', { de: 'reservaLiberadaSemVale' }),
  campo('tempoParcialIntegral', { tipo: 'marca' }),
  campo('tempoParcialClausula', { de: 'tempoParcialIntegral' }),
]

const ARREDONDAMENTO = [
  campo('arredondamentoConfirmado', {
    rotulo: 'O arredondamento do desconto foi confirmado com o contador',
    tipo: 'marca',
    inteiro: true,
  }),
]

export function Alimentacao({ form, mudar }: PropsDaSecao) {
  const regras = regrasDe(form)
  const trocar = (alimentacao: RegraBeneficio[]) => mudar({ ...form, alimentacao })
  // Rebuilt on each render so that its id is worked out against the current vouchers; it joins the
  // list only when the button is clicked.
  const nova: RegraBeneficio = {
    id: idUnico('vale', regras),
    tipo: 'VR',
    nome: 'Vale-refeição',
    valorCentavos: 0,
    unidade: 'dia',
    clausula: '',
    desconto: SEM_DESCONTO,
  }
  return (
    <>
      {regras.map((regra, i) => {
        // Both field groups of a voucher share these props, so each edits the same full record.
        // The prefix is built from the id, not the position, so seals stay with their voucher when
        // another is removed.
        const comum = {
          dados: { ...regra, desconto: regra.desconto ?? SEM_DESCONTO },
          prefixo: caminhoDaRegra(regra.id),
          // with returns a new array, leaving the form's own list intact, and the changed voucher
          // passes through comOCredito before going in.
          aoMudar: (mudada: RegraBeneficio) => trocar(regras.with(i, comOCredito(mudada))),
        }
        // The key must be the id: list fields keep their typed text in local state, and a key by
        // position would show one voucher's text on another after a removal.
        return (
          <CartaoDeLinha
            key={regra.id}
            titulo={regra.nome || regra.tipo}
            acoes={<BotaoRemover onClick={() => trocar(regras.toSpliced(i, 1))} />}
          >
            <Campos {...comum} campos={camposDaRegra(regra)} />
            <hr className="border-slate-200" />
            <Campos {...comum} campos={CONDICOES} />
          </CartaoDeLinha>
        )
      })}
      <BotaoAdicionar onClick={() => trocar([...regras, nova])}>Adicionar vale</BotaoAdicionar>
      <Campos campos={ARREDONDAMENTO} dados={form} aoMudar={mudar} />
    </>
  )
}

/**
 * Paths here are relative to the vt record; Transporte adds "vt." for the seals. An emptied
 * discount is stored as 0, not null.
 */
const DO_VT = [
  campo('descontoPct', {
    rotulo: 'Desconto do VT (%)',
    tipo: 'percentual',
    vazio: 0,
    dica: 'Do salário-base, até 6%.',
  }),
  campo('clausula', { rotulo: 'Cláusula do VT', vazio: '' }),
  ...CREDITO,
]

/**
 * Ticking creates the clause with the legal ceiling as the starting discount. Unticking stores
 * null, so what was typed is gone and ticking again starts over.
 */
export const Transporte = ({ form, mudar }: PropsDaSecao) => (
  <>
    <LinhaDeMarcar
      checked={!!form.vt}
      detalhe="Sem cláusula, vale o desconto dos Parâmetros DP."
      aoMudar={tem => mudar({ ...form, vt: tem ? clausulaDoVt(TETO_LEGAL_DO_VT_PCT, '') : null })}
    >
      A convenção trata do vale-transporte
    </LinhaDeMarcar>
    {form.vt && (
      <Campos campos={DO_VT} prefixo="vt." dados={form.vt} aoMudar={vt => mudar({ ...form, vt: comOCredito(vt) })} />
    )}
  </>
)

/**
 * Relative to one absence reason; the prefix with that reason is added where the fields are drawn.
 */
const DA_AUSENCIA = [
  campo('vt', { rotulo: 'O dia dá VT', tipo: 'marca' }),
  campo('vr', { rotulo: 'O dia dá VR', tipo: 'marca' }),
  campo('porque', { rotulo: 'Porquê, com a cláusula', vazio: '', inteiro: true }),
]

export function Ausencias({ form, mudar }: PropsDaSecao) {
  // The rows come from the labels table. Each reason there also needs an entry in
  // TRATAMENTO_PADRAO, since padrao.vr is read while the box is unticked.
  return (
    <div>
      {(Object.keys(ROTULOS_DAS_AUSENCIAS) as MotivoDeAusencia[]).map(motivo => {
        // Sets this reason's treatment apart from the others, so that it can be replaced or left
        // out without touching them.
        const { [motivo]: dito, ...outros } = form.tratamento ?? {}
        const padrao = TRATAMENTO_PADRAO[motivo]
        // With undefined the reason's key is left out altogether instead of being stored empty,
        // which makes the row show the default again.
        const trocar = (novo: typeof dito) =>
          mudar({ ...form, tratamento: { ...outros, ...(novo && { [motivo]: novo }) } })
        // Ticking starts from the default values with a blank reason, so the treatment itself
        // stays the same until one of its boxes is changed.
        return (
          <div key={motivo}>
            <LinhaDeMarcar checked={!!dito} aoMudar={trata => trocar(trata ? { ...padrao, porque: '' } : undefined)}>
              {comInicialMaiuscula(ROTULOS_DAS_AUSENCIAS[motivo])}
              {!dito && <span className="text-slate-600"> — padrão: {padrao.vr ? 'só o VR' : 'sem vale'}</span>}
            </LinhaDeMarcar>
            {dito && (
              <div className="mb-3 ml-6.5">
                <Campos campos={DA_AUSENCIA} prefixo={`tratamento.${motivo}.`} dados={dito} aoMudar={trocar} />
              </div>
            )}
          </div>
        )
      })}
    </div>
  )
}

/**
 * Edited as text, one note per line, and stored as a list; blank lines do not become notes.
 */
const NOTAS = [campo('observacoes', { rotulo: 'Uma por linha', tipo: 'linhas', inteiro: true })]

export const Observacoes = ({ form, mudar }: PropsDaSecao) => <Campos campos={NOTAS} dados={form} aoMudar={mudar} />
