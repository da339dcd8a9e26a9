/*
 * Edits one catalogue value, for the company, a service or a contract, and saves it to the draft.
 * The form is seeded from the matching draft item, if there is one, and every field change is
 * merged into that single form state. On each render the form is converted into an item and a
 * possible problem, which the window receives together with the save action. Callers may offer
 * several keys and may fix the scope, which hides the scope fields.
 */
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { CHAVE_DO_REGIME } from '@/data/contador/mapeamentos'
import type { EscopoDoValor, TipoDeEscopo } from '@/data/contador/valorDoContador'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { listaDasOpcoes, type Opcoes } from '@/data/ui/listas/opcoes'
import { useArea } from '../../entrar/area'
import { ConfirmacaoDeAltoImpacto } from '../../pecas/ConfirmacaoDeAltoImpacto'
import { nomeConfere } from '../../pecas/nomeConfere'
import { CampoDoValor } from '../../valores/CampoDoValor'
import { type ChaveDoCatalogo, chaveSegueALei } from '../../valores/chaves'
import { rotuloDoValor, valorParaDigitar } from '../../valores/textosDoValor'
import type { ItemDoLote } from '../../valores/tipos'
import { gravarNoRascunho } from '../chamadas'
import { CampoDaJustificativa, JanelaDoItem } from '../JanelaDoItem'
import { type FormDoValor, itemDoForm, rotuloDaDimensao } from './formDoValor'
import type { EdicaoDeValores } from './useEdicaoDeValores'
import { ValorDaLeiHoje } from './ValorDaLeiHoje'

/**
 * The property names are the scope types themselves: they are compared with info.escopos and
 * written into the scope, so renaming one breaks both.
 */
const ESCOPOS = { cnpj: 'A empresa inteira', servico: 'Só um serviço', contrato: 'Só um contrato' }

interface PropsDaEscolha {
  rotulo: string
  valor: string
  vazio?: string
  opcoes: Opcoes
  mudar: (valor: string) => void
}

/**
 * Sorting is turned off so the options stay in the order the caller gives them.
 */
function Escolha(props: PropsDaEscolha) {
  return (
    <CampoForm label={props.rotulo}>
      <Selecao
        ordenar={false}
        value={props.valor}
        aoEscolher={valor => props.mudar(valor)}
        vazio={props.vazio}
        opcoes={props.opcoes}
      />
    </CampoForm>
  )
}

interface PropsDoEscopo {
  info: ChaveDoCatalogo
  opcoes: EdicaoDeValores['opcoes']
  escopo: EscopoDoValor
  mudar: (escopo: EscopoDoValor) => void
}

/**
 * Shows the type selector only when the key accepts more than one scope, and the second selector
 * only for a service or contract. Changing the type clears the id, because the id of a service
 * means nothing as a contract.
 */
function CamposDoEscopo({ info, opcoes, escopo: { tipo, id }, mudar }: PropsDoEscopo) {
  // Inactive contracts are not offered. The client is added to the name so that contracts with
  // equal names can be told apart, as in "Portaria · Cliente A".
  const candidatos =
    tipo === 'servico'
      ? opcoes.servicos
      : opcoes.contratos.filter(({ ativo }) => ativo).map(um => ({ id: um.id, nome: `${um.nome} · ${um.cliente}` }))
  return (
    <>
      {info.escopos.length > 1 && (
        <Escolha
          rotulo="Vale para"
          valor={tipo}
          opcoes={listaDasOpcoes(ESCOPOS).filter(um => info.escopos.includes(um.id))}
          mudar={novo => mudar({ tipo: novo as TipoDeEscopo, id: '' })}
        />
      )}
      {tipo !== 'cnpj' && (
        <Escolha
          rotulo={tipo === 'servico' ? 'Serviço' : 'Contrato'}
          valor={id}
          vazio="Escolha"
          opcoes={candidatos}
          mudar={novo => mudar({ tipo, id: novo })}
        />
      )}
    </>
  )
}

/** Continua de onde o rascunho parou, se ele já tem esta informação neste lugar. */
function formInicial(info: ChaveDoCatalogo, escopo: EscopoDoValor, itens: readonly ItemDoLote[]): FormDoValor {
  // Key, scope type and scope id must all match: a draft value for the company doesn't fill the
  // form of a contract.
  const item = itens.find(um => um.chave === info.chave && um.escopo.tipo === escopo.tipo && um.escopo.id === escopo.id)
  // A null value means "follow the law", but only for keys that allow it. With no draft item the
  // value is undefined, not null, so the box starts unticked. Missing dates become today for the
  // start and an empty string for an open end, and dimensions become strings because text fields
  // edit them.
  return {
    escopo,
    dimensoes: Object.fromEntries(Object.entries(item?.dimensoes ?? {}).map(([nome, valor]) => [nome, String(valor)])),
    texto: valorParaDigitar(item?.valor, info.unidade),
    valeALei: item?.valor === null && chaveSegueALei(info.chave),
    inicio: item?.vigencia.inicio ?? hoje(),
    fim: item?.vigencia.fim ?? '',
    justificativa: item?.justificativa ?? '',
    fonte: item?.fonte?.url ?? '',
  }
}

interface Props {
  edicao: EdicaoDeValores
  /** Com mais de uma, a janela pergunta qual. */
  chaves: readonly ChaveDoCatalogo[]
  /** Quando a janela é de um contrato. */
  escopoFixo?: EscopoDoValor
  aoFechar: () => void
}

/**
 * The list of keys must have at least one entry, since the first one opens the window. The typed
 * company name lives outside the form, as it is only a confirmation and is not part of the saved
 * item.
 */
export function EditorDoValor({ edicao, chaves, escopoFixo, aoFechar }: Props) {
  const { orgId, empresaId, empresaNome, empresaCnpj } = useArea()
  const notify = useToast()
  // A fixed scope wins. Otherwise the key's first scope is used: for "cnpj" the company id is
  // already known, while a service or contract starts with an empty id for the user to choose.
  const comecar = (uma: ChaveDoCatalogo) => {
    const tipo = uma.escopos[0] as TipoDeEscopo
    return formInicial(uma, escopoFixo ?? { tipo, id: tipo === 'cnpj' ? empresaId : '' }, edicao.itens)
  }
  const [info, setInfo] = useState(chaves[0]!)
  // Runs only when the window mounts, so later changes to the draft items don't overwrite what the
  // user is typing.
  const [form, setForm] = useState(() => comecar(info))
  const [nomeDigitado, setNomeDigitado] = useState('')
  // Merges into the latest state, so two changes made in the same render cycle don't undo each
  // other.
  const mudar = (campos: Partial<FormDoValor>) => setForm(atual => ({ ...atual, ...campos }))
  const ehRegime = info.chave === CHAVE_DO_REGIME
  // Only the regime needs the company name typed; for other keys the last argument is true at
  // once. For the regime it turns true when nomeConfere accepts the text.
  const { item, problema } = itemDoForm(form, info, empresaId, !ehRegime || nomeConfere(nomeDigitado, empresaNome))

  // Rebuilds the whole form from the draft, dropping unsaved text, because another key may have a
  // different unit, dimensions and scopes. The lookup can't miss, since the options come from the
  // same list.
  function trocarDeChave(chave: string) {
    const outra = chaves.find(uma => uma.chave === chave)!
    setInfo(outra)
    setForm(comecar(outra))
  }

  // Ticking "Vale a lei" hides the value field but leaves its text in the form, so unticking
  // brings it back. The law in force is shown only for keys that have a definition.
  return (
    <JanelaDoItem
      titulo={escopoFixo ? `Só para o ${edicao.nomes.escopo(escopoFixo)}` : info.rotulo}
      problema={problema}
      gravar={() => gravarNoRascunho(orgId, edicao.rascunho.id, `Rascunho — ${empresaNome}`, item)}
      aoGuardar={() => notify(`${info.rotulo}: guardado no rascunho.`)}
      aoFechar={aoFechar}
    >
      {chaves.length > 1 && (
        <Escolha
          rotulo="Informação"
          valor={info.chave}
          opcoes={chaves.map(({ chave, rotulo }) => ({ id: chave, rotulo }))}
          mudar={trocarDeChave}
        />
      )}
      {info.explicacao && <p>{info.explicacao}</p>}
      {info.def && (
        <div className="rounded-md bg-slate-50 p-3">
          <p className="text-xs font-medium text-slate-600">A lei hoje</p>
          <ValorDaLeiHoje info={info} />
        </div>
      )}
      {!escopoFixo && (
        <CamposDoEscopo info={info} opcoes={edicao.opcoes} escopo={form.escopo} mudar={escopo => mudar({ escopo })} />
      )}
      {info.dimensoes?.map(dimensao => (
        <CampoForm key={dimensao} label={comInicialMaiuscula(rotuloDaDimensao(dimensao))}>
          <CampoTexto
            value={form.dimensoes[dimensao] ?? ''}
            aoMudar={texto => mudar({ dimensoes: { ...form.dimensoes, [dimensao]: texto } })}
          />
        </CampoForm>
      ))}
      {chaveSegueALei(info.chave) && (
        <LinhaDeMarcar checked={form.valeALei} aoMudar={valeALei => mudar({ valeALei })}>
          Vale a lei, mesmo quando ela mudar
        </LinhaDeMarcar>
      )}
      {!form.valeALei && (
        <CampoForm label={rotuloDoValor(info.unidade, info.valores)}>
          <CampoDoValor
            unidade={info.unidade}
            valores={info.valores}
            texto={form.texto}
            mudar={texto => mudar({ texto })}
          />
        </CampoForm>
      )}
      <div className="grid gap-3 sm:grid-cols-2">
        <CampoForm label="Vale a partir de">
          <CampoData value={form.inicio} aoMudar={inicio => mudar({ inicio })} />
        </CampoForm>
        <CampoForm label="Até (opcional)">
          <CampoData value={form.fim} aoMudar={fim => mudar({ fim })} />
        </CampoForm>
      </div>
      <CampoDaJustificativa valor={form.justificativa} mudar={justificativa => mudar({ justificativa })} />
      <CampoForm label="Endereço da fonte (opcional)">
        <CampoTexto inputMode="url" value={form.fonte} aoMudar={fonte => mudar({ fonte })} />
      </CampoForm>
      {ehRegime && (
        <ConfirmacaoDeAltoImpacto nome={empresaNome} cnpj={empresaCnpj} valor={nomeDigitado} mudar={setNomeDigitado} />
      )}
    </JanelaDoItem>
  )
}
