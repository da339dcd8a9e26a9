/*
 * Renders the first-steps checklist of one company, with its progress and a link to the screen
 * where each pending step is done. Published values, the baseline, the agenda and the company
 * options are reshaped into the input of primeirosPassosDoContador, which works on a list of
 * companies and here gets a list of one. Nothing is ticked by hand: the state of a step is derived
 * again from the reads at each render.
 */
import { limitar } from '@nuvem/cliente/banco'
import { Check } from 'lucide-react'
import { hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { AGENDA } from '../agenda/obrigacoes'
import { useArea } from '../entrar/area'
import { contasDeOutros } from '../exportar/contasDoMes'
import { TextoComSiglas } from '../pecas/BalaoDaSigla'
import { useDadosDaEmpresa } from '../pecas/leituras'
import { LinkDaArea, TelaDaCentral } from '../pecas/TelaDaCentral'
import { useLinhaDeBasePublicada, useOpcoesDaEmpresa, useValoresPublicados } from '../publicar/leiturasDaEmpresa'
import { chavesDaCentral } from '../trava/chavesDaCentral'
import { secaoDaChave } from '../valores/chaves'
import { type PassoDoContador, primeirosPassosDoContador } from './primeirosPassos'

const QUEM = { admin: 'o administrador do cliente', contador: 'você', plataforma: 'a plataforma' }

/**
 * The number comes from the key list itself, so the sentence follows when keys are added or
 * removed.
 */
const AJUDA = `Comece pela linha de base: das ${chavesDaCentral.length} informações da empresa, ela traz de uma vez as que o sistema já guarda. Cada passo se marca sozinho quando o valor é publicado.`

/**
 * aConferir is tested first because such a step arrives with feito false and would otherwise read
 * as missing. A step of the accountant with detail 'falta: Sul' becomes 'Falta — quem preenche:
 * você · falta: Sul'.
 */
function situacaoDoPasso({ feito, quem, detalhe, aConferir }: PassoDoContador): string {
  if (aConferir) return `A conferir — ${detalhe}`
  return feito ? 'Feito' : `Falta — quem preenche: ${QUEM[quem]}${detalhe ? ` · ${detalhe}` : ''}`
}

export function PassosDaEmpresa() {
  const { orgId, empresaId, empresaNome } = useArea()
  const valores = useValoresPublicados()
  const linhaDeBase = useLinhaDeBasePublicada()
  // One record is enough, since the step just asks whether the agenda has anything in it.
  const agenda = useDadosDaEmpresa(AGENDA, orgId, empresaId, limitar(1))
  const opcoes = useOpcoesDaEmpresa()
  const { carregando, erro } = estadoDasLeituras(valores, linhaDeBase, agenda, opcoes)
  const deOutros = contasDeOutros(valores.dados, opcoes.responsaveis, hoje())
  // Values that contasDeOutros returns do not count towards a section. The exclusion compares by
  // reference, so it works on the very objects held in valores.dados, not on copies.
  const porSecao = agruparPor(
    valores.dados.filter(um => !deOutros.includes(um)),
    ({ chave }) => secaoDaChave(chave),
  )
  // The per-key map uses all published values, including those left out of the section counts
  // above. contadoresAtivos is null because this screen does not read the other accountants, which
  // turns that step into one to check.
  const { passos, feitos, total, pct } = primeirosPassosDoContador({
    empresas: [{ id: empresaId, nome: empresaNome }],
    publicadasPorChave: Object.fromEntries(valores.dados.map(({ chave }) => [chave, [empresaId]])),
    publicadasPorSecao: Object.fromEntries([...porSecao].map(([secao, dela]) => [secao, dela.length])),
    agendaComObrigacoes: agenda.dados.length > 0,
    contadoresAtivos: null,
    empresasComLinhaDeBase: linhaDeBase.dados.length ? [empresaId] : [],
  })
  // Both texts are undefined once the reads are ready, and the ?? operators below then fall
  // through to the real content. semResumo also serves as the flag that zeroes the bar and hides
  // ticks and links, so partial data is not shown as progress.
  const [semResumo, semSituacao] = erro
    ? ['Não deu para conferir agora.', 'Não conferido (a leitura falhou — toque em “Tentar de novo”, acima)']
    : carregando
      ? ['Conferindo o que já foi feito…', 'Conferindo…']
      : []
  return (
    <TelaDaCentral tela="primeiros-passos" ajuda={AJUDA} erro={erro}>
      <Cartao>
        <CartaoTitulo>Seus passos — {empresaNome}</CartaoTitulo>
        <p className="text-sm text-slate-600">{semResumo ?? `${feitos} de ${total} (${pct}%)`}</p>
        <progress
          aria-label="Quanto já foi feito"
          max={100}
          value={semResumo ? 0 : pct}
          className="h-1.5 w-full accent-marca-600"
        />
        <ol className="mt-2 divide-y divide-slate-100 text-sm">
          {passos.map((passo, i) => (
            <li key={passo.id} className="flex items-center gap-3 py-2.5 last:pb-0">
              <span className="flex size-7 shrink-0 items-center justify-center rounded-full bg-slate-100 text-slate-600">
                {passo.feito && !semResumo ? (
                  <Check role="img" aria-label="Feito" size={16} className="text-emerald-600" />
                ) : (
                  i + 1
                )}
              </span>
              <div className="min-w-0 flex-1">
                <p className="font-medium text-slate-900">
                  <TextoComSiglas texto={passo.titulo} />
                </p>
                <p className="text-slate-600">{semSituacao ?? situacaoDoPasso(passo)}</p>
              </div>
              {!semResumo && !passo.feito && passo.tela && <LinkDaArea tela={passo.tela}>Fazer agora</LinkDaArea>}
            </li>
          ))}
        </ol>
      </Cartao>
    </TelaDaCentral>
  )
}
