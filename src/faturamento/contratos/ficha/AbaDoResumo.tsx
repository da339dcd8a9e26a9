/*
 * Draws the summary tab of a contract: pending issues grouped by area, the contract's main facts,
 * and the next due dates. Both the issues and the due dates arrive computed in `lido`, so the tab
 * only reshapes and displays them. The parent supplies gestoDe, which turns an action key into a
 * click handler or null and so decides which issues can be acted on. The facts are looked up in
 * `cadastros` by id on each render.
 */
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { TextoCortado } from '@/data/ui/formulario/secoes'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Pendencias } from '@/data/ui/pessoas/Pendencias'
import { ACOES_DA_PENDENCIA, type AcaoDaPendencia } from '../pendenciasDoContrato'
import { Linha, Lista, type PropsDaAba } from './pecas'

/**
 * Passed as the group order, so these strings have to match the `grupo` given to each item in
 * AbaDoResumo exactly, accents included.
 */
const GRUPOS = ['Vigência', 'Financeiro', 'Operação', 'Cadastro', 'Documentos']
const VENCIMENTOS_A_VISTA = 8

/**
 * Indexes the two-word array by day count: 0 gives 'hoje', 1 gives 'amanhã', and 2 finds nothing
 * there and falls through to the `em …` form.
 */
const daquiA = (dias: number) => ['hoje', 'amanhã'][dias] ?? `em ${pluralizar(dias, 'dia', 'dias')}`

/**
 * Each tuple is label, value and supporting text. The render skips a row whose value is empty or
 * undefined, so the '—' and 'Não definida' fallbacks are what keep a row visible; the billing
 * contact and the notes have none and disappear when blank. Labels also serve as React keys and
 * must stay unique.
 */
function dadosDoContrato({
  lido: { contrato },
  cadastros,
}: PropsDaAba): [rotulo: string, valor?: string, apoio?: string][] {
  const cliente = cadastros.clientes.find(({ id }) => id === contrato.clienteId)
  const fim = contrato.vigenciaFim ? `a ${diaBr(contrato.vigenciaFim)}` : 'sem prazo final'
  return [
    ['Objeto', contrato.descricao || '—'],
    ['Empresa que presta', cadastros.empresas.find(({ id }) => id === contrato.empresaId)?.nome ?? 'Não definida'],
    ['Cliente', cliente?.nome ?? '—', cliente?.cnpj],
    ['Contato', cliente?.contatoNome || '—', cliente?.telefone],
    ['Vigência', diaBr(contrato.vigenciaInicio) || '—', fim],
    ['Reajuste', contrato.reajusteIndice || 'Não definido'],
    ['Contato do faturamento', contrato.faturamento?.contatoNome, contrato.faturamento?.email],
    ['Observações', contrato.observacao],
  ]
}

export function AbaDoResumo(props: PropsDaAba & { gestoDe: (acao: AcaoDaPendencia) => (() => void) | null }) {
  const { pendencias, vencimentos } = props.lido
  // Takes the action key and its label out of the item, because `acao` is put back below with a
  // different shape: an object with label and handler.
  const itens = pendencias.map(({ acao, rotuloDaAcao, ...pendencia }) => {
    const aoClicar = props.gestoDe(acao)
    // The 'vigencia' issue has its group fixed here; the others take the group of their action, so
    // two issues sharing an action normally land together.
    const grupo = pendencia.chave === 'vigencia' ? 'Vigência' : ACOES_DA_PENDENCIA[acao].grupo
    // Spreading null adds nothing, so an issue whose handler is null carries no `acao` at all.
    return { ...pendencia, grupo, ...(aoClicar && { acao: { rotulo: rotuloDaAcao, aoClicar } }) }
  })
  return (
    <>
      {itens.length > 0 && (
        <Cartao>
          <Pendencias itens={itens} ordemDosGrupos={GRUPOS} grave={{ um: 'exige ação', varios: 'exigem ação' }} />
        </Cartao>
      )}
      <div className="grid items-start gap-4 *:min-w-0 lg:grid-cols-3">
        <Cartao className="lg:col-span-2">
          <CartaoTitulo>O contrato</CartaoTitulo>
          <dl className="grid gap-x-6 gap-y-3 text-sm sm:grid-cols-2">
            {dadosDoContrato(props).map(
              ([rotulo, valor, apoio]) =>
                valor && (
                  <div key={rotulo} className="min-w-0">
                    <dt className="text-xs font-medium text-slate-600">{rotulo}</dt>
                    <dd className="break-words whitespace-pre-line text-slate-900">
                      <ComApoio apoio={[apoio]}>{valor}</ComApoio>
                    </dd>
                  </div>
                ),
            )}
          </dl>
        </Cartao>
        <Cartao>
          <CartaoTitulo>Próximos vencimentos</CartaoTitulo>
          <Lista vazio="Nada a vencer.">
            {vencimentos.slice(0, VENCIMENTOS_A_VISTA).map(({ texto, dia, dias }, i) => (
              <Linha key={i} fim={<ComApoio apoio={[daquiA(dias)]}>{diaBr(dia)}</ComApoio>}>
                <TextoCortado>{texto}</TextoCortado>
              </Linha>
            ))}
          </Lista>
        </Cartao>
      </div>
    </>
  )
}
