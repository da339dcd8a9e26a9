/*
 * Renders the two forms that turn a bank row into a new entry: an expense or a receipt from a
 * customer. Both ask first whether the row seems to be booked already; the answer shows a warning
 * with a shortcut to the existing title, relabels the confirm button, and reaches the action as
 * consent to create anyway. The expense form also warns about open payroll, starts from what is
 * known or suggested for the row, and can save the choice as a rule once the expense exists.
 */
import { useMemo, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Botao } from '@/data/ui/pagina/Botao'
import { usePostosVisiveis } from '@/escalas/usePostosVisiveis'
import { fechamentoQueVale } from '@/faturamento/fechamento/travaFaturamento'
import { useTravas } from '@/faturamento/fechamento/useTravas'
import { useEntreEmpresas } from '../../entreEmpresas/useEntreEmpresas'
import { SeletorDeCategoria } from '../../plano/seletores'
import { useCentrosDeCusto } from '../../plano/useCentrosDeCusto'
import { avisoDoJaLancado, type TituloExato, tituloExato } from '../casar/jaNosLivros'
import { limparMemo } from '../casar/linha'
import type { PropsDaLinha, PropsDoFormulario } from './bancada'
import { avisoDaFolhaAberta } from './folha'
import { AvisoDoMesFechado, BotoesDaOpcao } from './pecas'
import type { LinhaNaTela } from './tipos'
import type { DespesaDaLinha } from './useAcoesDaLinha'
import { CRIAR_MESMO_ASSIM } from './useGravarNaFila'

type Custo = Pick<DespesaDaLinha, 'postoId' | 'centroCustoId'>

/**
 * Packs two kinds of id into the single value a select can hold. A posto wins when both are
 * present: postoId "x" with centroCustoId "y" gives "p:x". Neither gives an empty string, the
 * value of "Estrutura geral".
 */
const escolhaDoCusto = ({ postoId, centroCustoId }: Custo = {}) =>
  postoId ? `p:${postoId}` : centroCustoId ? `s:${centroCustoId}` : ''

/**
 * Undoes escolhaDoCusto: "s:12" becomes { centroCustoId: "12" }. The prefix must stay two
 * characters long because of slice(2). An empty choice gives an object without keys, so spreading
 * it adds no cost field.
 */
const custoDaEscolha = (escolha: string): Custo =>
  escolha ? { [escolha.startsWith('s:') ? 'centroCustoId' : 'postoId']: escolha.slice(2) } : {}

/** O que esta linha talvez já seja: antes de criar outro lançamento, oferece-se o que existe. */
function AvisoDoQueJaExiste({ linha, aviso, bancada: { trabalho, acoes } }: PropsDaLinha & { aviso: string }) {
  const exato = tituloExato(linha)
  // With aConfirmar the payment is already in the books and the row is just tied to it; without
  // it, the title itself is reconciled with the row.
  const conciliar = ({ titulo, aConfirmar }: TituloExato) =>
    aConfirmar ? acoes.confirmarBaixa(linha, aConfirmar) : acoes.conciliarComTitulo(linha, titulo)
  return (
    <Aviso
      acoes={
        exato && (
          <Botao variante="escritorio" disabled={!!trabalho.ocupado} onClick={() => conciliar(exato)}>
            Conciliar com {exato.titulo.descricao}
          </Botao>
        )
      }
    >
      {aviso}
    </Aviso>
  )
}

/** A categoria e o posto da despesa que a linha pede, quando se sabe o que ela pagou. */
export const despesaCerta = ({ recados }: Pick<LinhaNaTela, 'recados'>) => recados.find(recado => recado.categoriaId)

interface PropsDaDespesa extends PropsDoFormulario {
  aoEscolherTitulos: () => void
}

export function FormularioDeDespesa({ linha, bancada, aoCancelar, aoEscolherTitulos }: PropsDaDespesa) {
  const { trabalho, dados, acoes } = bancada
  // Going through the expenses is kept out of renders caused by the form's own state; it runs
  // again when the list or the row's date changes.
  const folhaAberta = useMemo(
    () => avisoDaFolhaAberta(dados.titulos.despesas, [linha.data]),
    [dados.titulos.despesas, linha.data],
  )
  const sugerida = linha.categoriaSugerida ?? undefined
  const { data: postos } = usePostosVisiveis()
  const { paraEscolha: centros } = useCentrosDeCusto()
  const { empresas } = useEntreEmpresas()
  const aCerta = despesaCerta(linha)
  // What a notice on the row says it paid comes before the suggestion, and bank charges are the
  // last resort. These initial values are read on the first render, so a different row needs a
  // fresh mount to get its own.
  const [categoriaId, setCategoriaId] = useState(aCerta?.categoriaId ?? sugerida?.categoriaId ?? 'des-bancarias')
  const [custo, setCusto] = useState(escolhaDoCusto(aCerta ?? sugerida))
  // Worked out on each render with the category and cost now chosen, which are spread last to
  // override the row's own. The warning and the button label can therefore change while the user
  // edits the form.
  const jaLancado = avisoDoJaLancado(linha, { ...linha, categoriaId, ...custoDaEscolha(custo) })
  const [empresaId, setEmpresaId] = useState(sugerida?.empresaId ?? '')
  const [comRegra, setComRegra] = useState(false)

  async function criar() {
    // A cleared category falls back to bank charges. The empresaId key is left out when nothing is
    // chosen, which is the "A da conta" option.
    const despesa = {
      categoriaId: categoriaId || 'des-bancarias',
      ...custoDaEscolha(custo),
      ...(empresaId && { empresaId }),
    }
    // The button already reads as "create anyway" when jaLancado is set, so pressing it counts as
    // the user's consent.
    const criou = await acoes.criarDespesaDaLinha(linha, despesa, { mesmoAssim: !!jaLancado })
    // The rule waits for the expense: if creation did not succeed, no rule is saved from it.
    if (criou && comRegra) await acoes.criarRegra(linha, despesa)
  }

  // The payroll warning gives way while the chosen category is the one a notice on the row named,
  // and comes back if the user picks another. Without such a notice, open payroll is enough to
  // show it.
  return (
    <>
      {jaLancado && <AvisoDoQueJaExiste linha={linha} bancada={bancada} aviso={jaLancado} />}
      {folhaAberta && aCerta?.categoriaId !== categoriaId && (
        <Aviso
          acoes={
            <Botao variante="escritorio" onClick={aoEscolherTitulos}>
              Escolher as contas da folha
            </Botao>
          }
        >
          {folhaAberta}
        </Aviso>
      )}
      <AvisoDoMesFechado dias={[linha.data]} fechadoAte={dados.dp.fechadoAte} />
      <CampoForm label="Categoria" hint={sugerida?.categoriaId === categoriaId && sugerida.motivo}>
        <SeletorDeCategoria value={categoriaId} aoMudar={setCategoriaId} />
      </CampoForm>
      <CampoForm label="Centro de custo ou posto">
        <Selecao value={custo} aoEscolher={setCusto}>
          <option value="">Estrutura geral</option>
          <optgroup label="Setores">
            {centros.map(({ id, rotulo }) => (
              <option key={id} value={escolhaDoCusto({ centroCustoId: id })}>
                {rotulo}
              </option>
            ))}
          </optgroup>
          <optgroup label="Postos">
            {postos.map(({ id, nome }) => (
              <option key={id} value={escolhaDoCusto({ postoId: id })}>
                {nome}
              </option>
            ))}
          </optgroup>
        </Selecao>
      </CampoForm>
      {empresas.length > 1 && (
        <CampoForm label="Empresa">
          <Selecao value={empresaId} aoEscolher={setEmpresaId} vazio="A da conta" opcoes={empresas} />
        </CampoForm>
      )}
      {sugerida?.origem === 'regra' ? (
        <Aviso
          gravidade="info"
          acoes={
            <Botao
              variante="escritorio"
              // O segundo clique de um duplo esqueceria a regra seguinte que também reconhece esta linha.
              onClick={({ detail }) => detail < 2 && void acoes.esquecerRegra(linha)}
            >
              Esquecer esta regra
            </Botao>
          }
        >
          Categoria sugerida pela {sugerida.motivo}.
        </Aviso>
      ) : (
        <LinhaDeMarcar checked={comRegra} aoMudar={setComRegra}>
          Sugerir sempre assim para linhas parecidas
        </LinhaDeMarcar>
      )}
      <BotoesDaOpcao
        rotulo={jaLancado ? CRIAR_MESMO_ASSIM : 'Criar despesa'}
        ocupado={!!trabalho.ocupado}
        aoConfirmar={criar}
        aoCancelar={aoCancelar}
      />
    </>
  )
}

export function FormularioDeRecebimento({ linha, bancada, aoCancelar }: PropsDoFormulario) {
  const { trabalho, dados, acoes } = bancada
  // There is no category or cost to add here, so the row is compared as it stands and the customer
  // chosen below does not change this answer.
  const jaLancado = avisoDoJaLancado(linha, linha)
  // A receipt is held to the closing that results from both settings, whereas the expense form
  // looks at dados.dp alone.
  const { cfgDp, cfgFat } = useTravas()
  const [clienteId, setClienteId] = useState('')
  const [descricao, setDescricao] = useState('')
  // A truthy result from cobrarErros stops the confirm button before the receipt is created. The
  // description is not required: left empty, it is passed on empty, and the cleaned memo is merely
  // its placeholder.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({ clienteId: !clienteId && 'Escolha o cliente.' }))
  return (
    <>
      {jaLancado && <AvisoDoQueJaExiste linha={linha} bancada={bancada} aviso={jaLancado} />}
      <AvisoDoMesFechado dias={[linha.data]} fechadoAte={fechamentoQueVale(cfgDp, cfgFat).ate} />
      <CampoForm
        label="Cliente"
        required
        error={erros.clienteId}
        hint="É de uma casa de eventos? Emita a fatura em Financeiro dos Eventos e case a linha com ela."
      >
        <Selecao value={clienteId} aoEscolher={setClienteId} vazio="Quem pagou?" opcoes={dados.clientes} />
      </CampoForm>
      <CampoForm label="Descrição">
        <CampoTexto value={descricao} maxLength={200} placeholder={limparMemo(linha.memo)} aoMudar={setDescricao} />
      </CampoForm>
      <BotoesDaOpcao
        rotulo={jaLancado ? CRIAR_MESMO_ASSIM : 'Criar recebimento'}
        ocupado={!!trabalho.ocupado}
        aoConfirmar={() => cobrarErros() || acoes.criarRecebimentoDaLinha(linha, clienteId, descricao, !!jaLancado)}
        aoCancelar={aoCancelar}
      />
    </>
  )
}
