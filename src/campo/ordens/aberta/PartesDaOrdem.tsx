/*
 * The read-only cards of the order page: the service, the people and material, the client's
 * acceptance and the history. They take the order as it is and write nothing; only the service
 * card consults the session, to decide whether the contract becomes a link. Empty values are
 * handled low down, in two small helpers that render nothing, so the cards can list their fields
 * without testing each one. Cards whose content would be empty as a whole return null instead of
 * showing a bare title.
 */
import type { ReactNode } from 'react'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { FotoGuardada } from '@/data/fotos/FotoGuardada'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { NATUREZAS } from '../../plano/modelosProntos'
import { type OrdemServico, PRIORIDADES } from '../ordemDeServico'

/**
 * Renders nothing for an empty string, null or false. Zero is the exception: React would print it
 * as a stray "0", so numeric values must be turned into text or a boolean before they get here.
 * Line breaks typed by the person are kept.
 */
const Dado = ({ rotulo, children }: { rotulo: string; children: ReactNode }) =>
  children && (
    <div className="min-w-0">
      <dt className="text-xs font-medium text-slate-600">{rotulo}</dt>
      <dd className="break-words whitespace-pre-line text-slate-900">{children}</dd>
    </div>
  )

/**
 * Positions serve as keys because the entries are plain strings and may repeat.
 */
const Lista = ({ titulo, itens }: { titulo: string; itens: readonly string[] }) =>
  itens.length > 0 && (
    <div>
      <h4 className="text-xs font-medium text-slate-600">{titulo}</h4>
      <ul className="list-disc pl-5 text-sm text-slate-900">
        {itens.map((item, i) => (
          <li key={i}>{item}</li>
        ))}
      </ul>
    </div>
  )

/**
 * Unlike the other fields, a question from the template stays visible without an answer: an
 * undefined or empty reply becomes "Sem resposta", which Dado does show. Only dates are
 * reformatted.
 */
const respostaEmTexto = (tipo: string, resposta: string | undefined): string =>
  (tipo === 'data' ? diaBr(resposta) : resposta) || 'Sem resposta'

export function OServico({ ordem }: { ordem: OrdemServico }) {
  const { role, permissoes, isSuperAdmin } = useAuth()
  // Without access to contracts the number is still shown, as plain text. With access and an id
  // but no number, the link reads "Abrir", so there is something to click.
  const abreContratos = podeAbrir(role, 'contratos', permissoes, isSuperAdmin)
  // Questions and replies are stored apart: campos gives the order and the labels, respostas is
  // looked up by field id.
  const { contratoId, contratoNumero, contato, campos, respostas, instrucoes } = ordem
  return (
    <Cartao>
      <CartaoTitulo>O serviço</CartaoTitulo>
      <dl className="grid gap-x-6 gap-y-3 text-sm sm:grid-cols-2">
        <Dado rotulo="O que será feito">{ordem.escopo}</Dado>
        <Dado rotulo="Local">{ordem.local}</Dado>
        <Dado rotulo="Cliente">{[ordem.clienteNome, ordem.postoNome].filter(Boolean).join(' · ')}</Dado>
        <Dado rotulo="Contato no local">{[contato.nome, contato.cargo].filter(Boolean).join(', ')}</Dado>
        <Dado rotulo="Contrato">
          {contratoId && abreContratos ? (
            <LinkDeRota to={`/app/contratos?contrato=${contratoId}`}>{contratoNumero || 'Abrir'}</LinkDeRota>
          ) : (
            contratoNumero
          )}
        </Dado>
        <Dado rotulo="Início previsto">{dataHoraBr(ordem.inicioPrevisto)}</Dado>
        <Dado rotulo="Prazo final">{dataHoraBr(ordem.fimPrevisto)}</Dado>
        <Dado rotulo="Responsável">{ordem.responsavelNome}</Dado>
        <Dado rotulo="Espécie e prioridade">
          {[NATUREZAS[ordem.natureza], PRIORIDADES[ordem.prioridade]].filter(Boolean).join(' · ')}
        </Dado>
        <Dado rotulo="Repete">{!!ordem.recorrenciaDias && `A cada ${ordem.recorrenciaDias} dias`}</Dado>
        {campos.map(({ id, rotulo, tipo }) => (
          <Dado key={id} rotulo={rotulo}>
            {respostaEmTexto(tipo, respostas[id])}
          </Dado>
        ))}
        <Dado rotulo="Garantias">{ordem.garantias}</Dado>
        <Dado rotulo="Observação">{ordem.observacao}</Dado>
      </dl>
      {instrucoes.length > 0 && (
        <div className="mt-4">
          <h4 className="text-xs font-medium text-slate-600">Passo a passo</h4>
          <ol className="list-decimal pl-5 text-sm text-slate-900">
            {instrucoes.map((passo, i) => (
              <li key={i}>{passo}</li>
            ))}
          </ol>
        </div>
      )}
    </Cartao>
  )
}

/**
 * Sits in the left column on wide screens; on narrow ones it moves to the end, together with the
 * history.
 */
export function QuemEComQue({ ordem: { equipe, funcoes, riscos, epis, materiais } }: { ordem: OrdemServico }) {
  // Members without a name are dropped, not shown by role alone. A member "Ana" with role
  // "Jardineira" gives "Ana · Jardineira"; an empty name with the same role gives no entry.
  const pessoas = equipe.flatMap(({ nome, funcao }) => (nome ? [nome, funcao].filter(Boolean).join(' · ') : []))
  // Uses the filtered names, so a team made only of unnamed places counts as empty here. The
  // required roles are then listed in its place, since they appear only while nobody is named.
  if (![pessoas, funcoes, riscos, epis, materiais].some(lista => lista.length)) return null
  return (
    <Cartao className="max-lg:order-last">
      <CartaoTitulo>Equipe e material</CartaoTitulo>
      <div className="grid gap-4 sm:grid-cols-2">
        <Lista titulo="Equipe" itens={pessoas} />
        {!pessoas.length && <Lista titulo="Funções" itens={funcoes} />}
        <Lista titulo="EPI" itens={epis} />
        <Lista titulo="Material" itens={materiais} />
        <Lista titulo="Riscos" itens={riscos} />
      </div>
    </Cartao>
  )
}

/**
 * Shows the acceptance currently held by the order. One that was set aside appears in the history
 * instead, under the entry that carries it.
 */
export function OAceite({ ordem: { aceite } }: { ordem: OrdemServico }) {
  if (!aceite) return null
  // The score is compared with null further down, not tested for truthiness, so a zero would still
  // be shown. The reason for a missing signature appears only when filled in.
  const { nome, cargo, documento, nota, observacao, assinaturaUrl, semAssinaturaPorque, em, colhidoPor } = aceite
  return (
    <Cartao>
      <CartaoTitulo>Aceite do cliente</CartaoTitulo>
      <dl className="grid gap-3 text-sm">
        <Dado rotulo="Quem recebeu">{[nome, cargo, documento].filter(Boolean).join(' · ')}</Dado>
        <Dado rotulo="Quando">{`${dataHoraBr(em)}, colhido por ${colhidoPor.nome}`}</Dado>
        <Dado rotulo="Nota">{nota !== null && `${nota} de 5`}</Dado>
        <Dado rotulo="Observação">{observacao}</Dado>
        <Dado rotulo="Sem assinatura porque">{semAssinaturaPorque}</Dado>
      </dl>
      {assinaturaUrl && (
        <FotoGuardada caminho={assinaturaUrl} alt={`Assinatura de ${nome}`} className="mt-3 h-24 bg-white!" />
      )}
    </Cartao>
  )
}

/**
 * Shows the last entry of the list first. toReversed returns a copy; reversing in place would
 * change the array inside the order prop and flip the list on each render. An entry that carries
 * an acceptance shows who had accepted, when, and the signature if there was one.
 */
export const Historico = ({ ordem: { historico } }: { ordem: OrdemServico }) => (
  <Cartao className="max-lg:order-last">
    <CartaoTitulo>Histórico</CartaoTitulo>
    <ul className="divide-y divide-slate-100 text-sm">
      {historico.toReversed().map(({ em, acao, texto, por, aceite }, i) => (
        <li key={i} className="py-2">
          <p className="text-slate-900">{acao}</p>
          <p className="text-xs text-slate-600">
            {[texto, [dataHoraBr(em), por].filter(Boolean).join(', ')].filter(Boolean).join(' · ')}
          </p>
          {aceite && (
            <p className="text-xs text-slate-600">
              {aceite.nome} tinha aceitado em {dataHoraBr(aceite.em)}.
            </p>
          )}
          {aceite?.assinaturaUrl && (
            <FotoGuardada
              caminho={aceite.assinaturaUrl}
              alt={`Assinatura de ${aceite.nome}`}
              className="mt-1 h-16 bg-white!"
            />
          )}
        </li>
      ))}
    </ul>
  </Cartao>
)
