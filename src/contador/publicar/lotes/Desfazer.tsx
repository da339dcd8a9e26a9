/*
 * The undo part of a published batch: a button that opens a preview of what comes back, followed
 * by the form that sends the request. Desfazer looks up the undo request tied to this batch and
 * chooses what to show; OQueVolta works out the effect in the browser and is placed inside
 * PreviaEEnvio, which does the sending.
 */
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { VALORES, type ValorDoContador } from '@/data/contador/valorDoContador'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useArea } from '../../entrar/area'
import { AvisoDaCentral } from '../../pecas/acoes'
import { useDadosDaEmpresa, useDocDaCentral } from '../../pecas/leituras'
import { idDoDesfazer } from '../../valores/lote'
import { previaDoDesfazer } from '../../valores/previaDoDesfazer'
import { LOTES, type LoteDoContador } from '../../valores/tipos'
import type { ContratoAEscolher } from '../opcoes'
import type { Nomes } from '../textosDoItem'
import { AvisoDoLote, PreviaEEnvio } from './PreviaEEnvio'

interface Props {
  lote: LoteDoContador
  nomes: Nomes
  contratos: readonly ContratoAEscolher[]
}

function OQueVolta({ lote, nomes, contratos }: Props) {
  const { orgId, empresaId } = useArea()
  // There is no filter on situacao here, so previaDoDesfazer also receives values that are not
  // currently published.
  const { dados, carregando, erro } = useDadosDaEmpresa<ValorDoContador>(VALORES, orgId, empresaId)
  if (carregando) return <Esqueleto linhas={3} />

  // Lookup from contract to service for the calculation below. A contract that is not in the list
  // gives undefined.
  const servicos = new Map(contratos.map(({ id, servicoId }) => [id, servicoId]))
  const servicoDoContrato = (id: string) => servicos.get(id)
  // linhas describes the result for each key and scope as of today, and posteriores holds what was
  // published later and stays in force. Several later values with the same label are named once,
  // because the labels go through a Set.
  const { linhas, posteriores } = previaDoDesfazer(dados, lote.id, hoje(), { empresaId, servicoDoContrato })
  return (
    <>
      <AvisoDaCentral tom="erro">{erro}</AvisoDaCentral>
      <ul className="max-h-72 list-disc overflow-y-auto pl-5">
        {linhas.map(({ chave, escopo, texto }) => (
          <li key={`${chave} ${escopo.id}`}>
            {nomes.chave(chave)}
            {escopo.tipo !== 'cnpj' && ` (${nomes.escopo(escopo)})`}: {texto}
          </li>
        ))}
      </ul>
      {posteriores.length > 0 && (
        <Aviso>
          O que foi publicado depois continua valendo:{' '}
          {[...new Set(posteriores.map(({ chave }) => nomes.chave(chave)))].join('; ')}.
        </Aviso>
      )}
    </>
  )
}

/**
 * A request awaiting approval replaces everything else with a notice, so a second one cannot be
 * started from here meanwhile. Otherwise the button appears only for the responsible accountant
 * and gives way to the preview once clicked.
 */
export function Desfazer(props: Props) {
  const { orgId, responsavel } = useArea()
  const [aberto, setAberto] = useState(false)
  // The id of the request is derived from the id of the published batch, so it can be read
  // directly, without a query. If it was sent back as a draft with a reason, AvisoDoLote shows
  // that reason above the button.
  const { dado: pedido } = useDocDaCentral<LoteDoContador>(orgId, LOTES, idDoDesfazer(props.lote.id))
  if (pedido?.situacao === 'aguardando_aprovacao')
    return (
      <Aviso papel="status">O pedido de desfazer espera o administrador do cliente: até lá, isto ainda vale.</Aviso>
    )
  return (
    <>
      {pedido && <AvisoDoLote lote={pedido} />}
      {aberto && (
        <PreviaEEnvio lote={props.lote} nomes={props.nomes}>
          <OQueVolta {...props} />
        </PreviaEEnvio>
      )}
      {!aberto && responsavel && (
        <Botao variante="secundario" className="self-start" onClick={() => setAberto(true)}>
          Desfazer esta publicação
        </Botao>
      )}
    </>
  )
}
