/*
 * Lists the address of the single link and of each area, one collapsible row per link, inside one
 * card. The rows come from matching the links to the fixed list of areas, so their order follows
 * that list and not the order in which the links arrive. Which row is open is owned by the parent:
 * a row only reports that it was toggled, and this component turns that into a setor or an empty
 * string.
 */
import { primeiroNome } from '@/data/texto/basico'
import { Cartao } from '@/data/ui/pagina/Cartao'
import type { LinkDaImplantacao, RespostaDaPergunta, ResumoDaImplantacao } from '../../colecoes'
import { areasDaImplantacao } from '../../tipos'
import { temAlguem } from '../etapas'
import { pessoasDoLink } from '../pessoasDoLink'
import { LinhaDoLink } from './LinhaDoLink'

/**
 * The person marked as responsible wins, otherwise the first one. An empty name falls through to
 * the e-mail and then to the fixed text, which also covers a link with nobody.
 */
function quemRecebeu(link: LinkDaImplantacao): string {
  const pessoas = pessoasDoLink(link)
  const pessoa = pessoas.find(({ responsavel }) => responsavel) ?? pessoas[0]
  return primeiroNome(pessoa?.nome) || pessoa?.email || 'Quem recebeu'
}

interface Props {
  resumo: ResumoDaImplantacao
  links: readonly LinkDaImplantacao[]
  respostas: readonly RespostaDaPergunta[]
  nomes: ReadonlyMap<string, string>
  /** Uma linha de cada vez. */
  aberta: LinkDaImplantacao['setor'] | ''
  aoAbrir: (setor: LinkDaImplantacao['setor'] | '') => void
  agora: string
}

export function AreasELinks({ resumo, links, respostas, nomes, aberta, aoAbrir, agora }: Props) {
  const unico = links.find(({ setor }) => setor === 'unificado')
  // Stays empty unless temAlguem accepts the single link at this moment, so area rows name a
  // fallback person only in that case.
  const peloUnico = unico && temAlguem(unico, agora) ? quemRecebeu(unico) : ''
  // The single link goes first and without an area, which is how its row is told apart below. An
  // area whose link is not found keeps an undefined link and is skipped when rendering.
  const linhas = [
    { link: unico, area: undefined },
    ...areasDaImplantacao.map(area => ({ link: links.find(({ setor }) => setor === area.id), area })),
  ]
  return (
    <Cartao>
      <h4 className="text-sm font-semibold text-slate-900">Áreas e links</h4>
      <p className="mt-0.5 text-sm text-slate-600">
        Uma pessoa pode responder tudo pelo link único, ou cada área tem o seu link e a sua pessoa.
      </p>
      <div className="mt-2 divide-y divide-slate-200">
        {linhas.map(
          ({ link, area }) =>
            link && (
              <LinhaDoLink
                key={link.id}
                link={link}
                {...(area && { area, resumo: resumo.setores?.[area.id] })}
                respostas={respostas}
                nomes={nomes}
                peloUnico={area ? peloUnico : ''}
                aberta={aberta === link.setor}
                aoAlternar={abrir => aoAbrir(abrir ? link.setor : '')}
                encerrada={resumo.situacao === 'encerrada'}
                agora={agora}
              />
            ),
        )}
      </div>
    </Cartao>
  )
}
