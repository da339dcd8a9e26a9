/*
 * Renders the row of one link, with its address actions, its people and, for an area, its answers
 * and the button that checks it. The row's own open state comes from the parent, while the inner
 * people section keeps its own. Without area the row is the single link, and the seal, the hint,
 * the check button and the answers are left out. Once the rollout is closed, the address and check
 * actions disappear and the people list is told it is closed.
 */
import { Copy } from 'lucide-react'
import { useState } from 'react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { type AcaoDoMenu, MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import type { LinkDaImplantacao, RespostaDaPergunta, ResumoDaArea } from '../../colecoes'
import { situacaoDoLink } from '../../links'
import type { AreaDaImplantacao, areasDaImplantacao } from '../../tipos'
import { implantacaoAcao } from '../chamadas'
import { pessoasDoLink } from '../pessoasDoLink'
import { PessoasDoLink } from './PessoasDoLink'
import { RespostasDaArea } from './RespostasDaArea'
import { SecaoRecolhivel } from './SecaoRecolhivel'
import { SeloDaArea } from './SeloDaSituacao'
import { useEnderecoDoLink } from './useEnderecoDoLink'

/**
 * Exported so the page can find the row from its setor. The id is unique on the page because each
 * setor gets at most one row.
 */
export const idDaLinha = (setor: LinkDaImplantacao['setor']) => `implantacao-${setor}`

interface PropsDoEndereco {
  link: LinkDaImplantacao
  agora: string
}

function EnderecoDoLink({ link, agora }: PropsDoEndereco) {
  // gravando disables only the copy button below. The menu entries call the same hook.
  const { copiar, revogar, renovar, gravando } = useEnderecoDoLink(link)
  const situacao = situacaoDoLink(link, agora)
  // An active link can be replaced or revoked. A revoked or expired one can only be renewed, which
  // is the same renovar under another label, and a seal takes the place of the copy button.
  const itens: AcaoDoMenu[] =
    situacao === 'ativo'
      ? [
          {
            id: 'renovar',
            rotulo: 'Trocar o endereço',
            descricao: 'Os já copiados param de abrir',
            aoClicar: () => void renovar(),
          },
          { id: 'revogar', rotulo: 'Revogar', perigo: true, aoClicar: () => void revogar() },
        ]
      : [{ id: 'renovar', rotulo: 'Renovar', aoClicar: () => void renovar() }]
  return (
    <div className="flex flex-wrap items-center gap-2">
      {situacao === 'ativo' ? (
        <Botao
          variante="secundario"
          icone={<Copy aria-hidden size={16} />}
          disabled={gravando}
          onClick={() => void copiar()}
        >
          Copiar link
        </Botao>
      ) : (
        <Selo tom="grave">{situacao === 'revogado' ? 'Link revogado' : 'Link vencido'}</Selo>
      )}
      <MenuDeAcoes variante="fantasma" rotulo="Mais" rotuloAcessivel="Mais ações do link" itens={itens} />
    </div>
  )
}

function ConferirArea({ orgId, area, rotulo }: { orgId: string; area: AreaDaImplantacao; rotulo: string }) {
  const { gravar, gravando } = useGravacao()
  // Asks first, because the answers enter the client's system and the client can no longer change
  // them. Refusing ends here, with nothing sent.
  async function conferir() {
    const sim = await pedirConfirmacao({
      titulo: `Conferir ${rotulo}?`,
      tom: 'info',
      mensagem:
        'As respostas entram no sistema do cliente: o que está vazio lá é preenchido, e o que é diferente espera a sua decisão.\n\nDepois disso o cliente não muda mais as respostas desta área.',
      confirmar: 'Conferir',
    })
    if (!sim) return
    await gravar(async () => {
      // The server receives the area as setor. The success sentence depends on this call
      // resolving.
      await implantacaoAcao({ acao: 'conferir', orgId, setor: area })
      return `${rotulo}: área conferida.`
    }, 'conferir a área')
  }
  return (
    <Botao disabled={gravando} onClick={() => void conferir()} className="self-start">
      {gravando ? 'Levando ao sistema…' : 'Conferir área'}
    </Botao>
  )
}

interface Props {
  link: LinkDaImplantacao
  /** Ausente no link único. */
  area?: (typeof areasDaImplantacao)[number]
  /**
   * Given only for areas, and it may be missing even there, in which case the row shows the people
   * without the seal and the counts.
   */
  resumo?: ResumoDaArea | undefined
  respostas: readonly RespostaDaPergunta[]
  nomes: ReadonlyMap<string, string>
  /** Quem responde a área pelo link único, quando ela não tem ninguém. */
  peloUnico: string
  aberta: boolean
  aoAlternar: (aberta: boolean) => void
  encerrada: boolean
  agora: string
}

export function LinhaDoLink(props: Props) {
  const { link, area, resumo, respostas, nomes, peloUnico, aberta, aoAlternar, encerrada, agora } = props
  // Green and blue both count as finished for the people section, but only green shows the check
  // button. For the single link resumo is absent, so this is false.
  const terminada = resumo?.estado === 'verde' || resumo?.estado === 'azul'
  // Only the starting value: people start open while answers are still awaited and folded once the
  // area is finished. A later change of state does not move a section already on screen, so it
  // will not fold under someone using it.
  const [verPessoas, setVerPessoas] = useState(!terminada)
  const pessoas = pessoasDoLink(link)
  // The link's own people come first. The single link's person is named only when the area has
  // nobody, and 'ninguém ainda' remains when there is neither. The same text heads the row and the
  // people section.
  const quem = pessoas.length
    ? quantidadeComNome(pessoas.length, 'pessoa', 'pessoas')
    : peloUnico
      ? `${peloUnico} responde pelo link único`
      : 'ninguém ainda'
  return (
    <SecaoRecolhivel
      id={idDaLinha(link.setor)}
      titulo={area?.rotulo ?? 'Link único, com as cinco áreas'}
      resumo={
        <>
          {area && resumo && (
            <>
              <SeloDaArea estado={resumo.estado} /> · {resumo.respondidas} de {resumo.obrigatorias} obrigatórias ·{' '}
            </>
          )}
          {quem}
        </>
      }
      aberta={aberta}
      aoAlternar={aoAlternar}
      className="py-3"
    >
      <div className="flex flex-col gap-5 border-l-2 border-slate-200 pl-4">
        {area && <p className="text-sm text-slate-600">{area.dica}</p>}
        {area && resumo?.estado === 'verde' && !encerrada && (
          <ConferirArea orgId={link.orgId} area={area.id} rotulo={area.rotulo} />
        )}
        {!encerrada && <EnderecoDoLink link={link} agora={agora} />}
        <SecaoRecolhivel titulo="Pessoas" resumo={quem} aberta={verPessoas} aoAlternar={setVerPessoas}>
          <PessoasDoLink link={link} fechada={encerrada} />
        </SecaoRecolhivel>
        {area && <RespostasDaArea area={area.id} respostas={respostas} nomes={nomes} faltam={resumo?.faltam ?? []} />}
      </div>
    </SecaoRecolhivel>
  )
}
