/*
 * Draws one question of a request form with its label, help, input and error. PerguntaDoPedido
 * picks the wrapper and Controle picks the input from the question's tipo, passing material
 * questions on to EscolhaDeMaterial, which loads its own options. The value is a string held by
 * the parent, and the controls report changes through mudar.
 */
import { useId } from 'react'
import { compararTexto } from '@/data/texto/basico'
import type { MaterialComigo } from '../materiais/materiaisDaPessoa'
import { BotaoDoPortal } from '../moldura/blocos/kit'
import { usePortal } from '../moldura/contexto'
import { usePortalMeu } from '../moldura/usePortalMeu'
import type { PerguntaDoPortal } from './assuntos'
import { MAXIMO_DO_TEXTO_DO_PEDIDO } from './dadosDoPedido'

/**
 * Up to 6 options are shown as radio buttons; from 7 on they become a select.
 */
const POUCAS_OPCOES = 6

/**
 * Size and identification are added only when filled: nome "Bota", tamanho "42" and identificacao
 * "A7" give "Bota (42) · A7", while nome alone gives "Bota".
 */
const nomeDoMaterial = ({ nome, tamanho, identificacao }: MaterialComigo): string =>
  `${nome}${tamanho ? ` (${tamanho})` : ''}${identificacao ? ` · ${identificacao}` : ''}`

interface PropsDoControle {
  id: string
  pergunta: PerguntaDoPortal
  valor: string
  mudar: (valor: string) => void
  invalido: boolean
}

/**
 * A component of its own, so the hook that reads the materials runs only when a material question
 * is on screen. A failure or an empty list replaces the select with text; until dados arrives, the
 * select is already there with just its empty option.
 */
function EscolhaDeMaterial({ id, valor, mudar, invalido }: PropsDoControle) {
  const { dados, erro, carregando, recarregar } = usePortalMeu('materiais')
  if (erro)
    return (
      <p>
        Não deu para abrir os seus materiais.{' '}
        <BotaoDoPortal tipo="link" aoClicar={recarregar}>
          Tentar de novo
        </BotaoDoPortal>
      </p>
    )
  // The check on dados keeps this message from appearing before the list has arrived.
  if (dados && !dados.comigo.length)
    return <p className="text-slate-600">Nenhum material registrado com você. Escreva em “Outra dúvida”.</p>
  return (
    <select
      id={id}
      className="campo"
      value={valor}
      aria-invalid={invalido}
      onChange={({ target }) => mudar(target.value)}
    >
      <option value="">{carregando ? 'Carregando…' : 'Escolha'}</option>
      {[...(dados?.comigo ?? [])]
        .sort((a, b) => compararTexto(a.nome, b.nome))
        .map(material => (
          <option key={material.id} value={material.id}>
            {nomeDoMaterial(material)}
          </option>
        ))}
    </select>
  )
}

/**
 * The order of the tests matters: a short escolha is caught before the select, and a tipo that no
 * branch matches ends as a plain text input.
 */
function Controle(props: PropsDoControle) {
  const { id, pergunta, valor, mudar, invalido } = props
  const { hoje } = usePortal()
  const { tipo, maximo, opcoes = [], chave } = pergunta
  const comum = { id, value: valor, 'aria-invalid': invalido, className: 'campo' }
  if (tipo === 'material') return <EscolhaDeMaterial {...props} />
  if (tipo === 'escolha' && opcoes.length <= POUCAS_OPCOES)
    return (
      <div className="flex flex-col gap-2">
        {opcoes.map(opcao => (
          <label
            key={opcao.valor}
            className="flex min-h-11 cursor-pointer items-center gap-3 rounded-lg border border-slate-300 bg-white px-3 has-checked:border-marca-600 has-checked:bg-marca-50"
          >
            <input
              type="radio"
              name={`${id}-${chave}`}
              className="size-5 accent-marca-600"
              checked={valor === opcao.valor}
              onChange={() => mudar(opcao.valor)}
            />
            {opcao.rotulo}
          </label>
        ))}
      </div>
    )
  if (tipo === 'escolha')
    return (
      <select {...comum} onChange={({ target }) => mudar(target.value)}>
        <option value="">Escolha</option>
        {opcoes
          .toSorted((a, b) => compararTexto(a.rotulo, b.rotulo))
          .map(opcao => (
            <option key={opcao.valor} value={opcao.valor}>
              {opcao.rotulo}
            </option>
          ))}
      </select>
    )
  if (tipo === 'texto_longo')
    return (
      <textarea
        {...comum}
        rows={5}
        maxLength={maximo ?? MAXIMO_DO_TEXTO_DO_PEDIDO}
        onChange={({ target }) => mudar(target.value)}
      />
    )
  // The first seven characters of hoje turn YYYY-MM-DD into YYYY-MM, the format a month input
  // needs for max. Of these three cases only the text one uses maximo, with 200 as its default.
  const doTipo =
    tipo === 'dia'
      ? { type: 'date', max: hoje }
      : tipo === 'mes'
        ? { type: 'month', max: hoje.slice(0, 7) }
        : { type: 'text', maxLength: maximo ?? 200 }
  return <input {...comum} {...doTipo} onChange={({ target }) => mudar(target.value)} />
}

interface Props {
  pergunta: PerguntaDoPortal
  valor: string
  erro: string
  mudar: (valor: string) => void
}

export function PerguntaDoPedido({ pergunta, valor, erro, mudar }: Props) {
  const id = useId()
  const { chave, rotulo, ajuda, obrigatoria, tipo, opcoes = [] } = pergunta
  const texto = `${rotulo}${obrigatoria ? '' : ' (se quiser)'}`
  // Has to be the same test Controle uses for radio buttons. In that case no element carries id,
  // so a label with htmlFor would point at nothing; fieldset and legend name the whole group
  // instead.
  const emGrupo = tipo === 'escolha' && opcoes.length <= POUCAS_OPCOES
  const dentro = (
    <>
      {ajuda && <p className="text-sm text-slate-600">{ajuda}</p>}
      <Controle id={id} pergunta={pergunta} valor={valor} mudar={mudar} invalido={!!erro} />
      {erro && (
        <p role="alert" className="text-sm text-red-700">
          {erro}
        </p>
      )}
    </>
  )
  return emGrupo ? (
    <fieldset data-pergunta={chave} className="flex flex-col gap-1">
      <legend className="mb-1 font-medium text-slate-800">{texto}</legend>
      {dentro}
    </fieldset>
  ) : (
    <div data-pergunta={chave} className="flex flex-col gap-1">
      <label htmlFor={id} className="font-medium text-slate-800">
        {texto}
      </label>
      {dentro}
    </div>
  )
}
