/*
 * Draws one person of the register with their details, an optional checkbox and the button for
 * talking. What the button does is decided outside and arrives in `acao`: open an existing
 * conversation, begin one, or stay disabled with a reason.
 */
import { pluralizar } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { CaixaDaLinha } from '@/data/ui/listas/CaixaDaLinha'
import { Botao } from '@/data/ui/pagina/Botao'
import { type AcaoDaPessoa, type PessoaParaConversa, ROTULOS_DE_QUEM } from '../comecar/pessoasParaConversa'

interface Props {
  p: PessoaParaConversa
  /** Escreveu SAIR. */
  sair: boolean
  acao: AcaoDaPessoa
  aoAbrir: (conversaId: string) => void
  aoComecar: () => void
  marcada?: boolean
  /** Com ele, a pessoa pode ser escolhida para um grupo. */
  aoMarcar?: (marcada: boolean) => void
  /**
   * The caller passes the result of a map lookup, so undefined is normal here and becomes 0.
   */
  emGrupos?: number
}

export function LinhaDaPessoa({ p, sair, acao, aoAbrir, aoComecar, marcada, aoMarcar, emGrupos = 0 }: Props) {
  // A single value drives the disabled button, its tooltip and the amber line, so the reason shown
  // always matches the state.
  const desligado = acao.tipo === 'desligado' ? acao.motivo : null
  // Parts that do not apply become falsy and are filtered out before joining. An active person
  // with no final digits and 2 groups shows the label, the functions and "em 2 grupos".
  const detalhes = [
    ROTULOS_DE_QUEM[p.tipo],
    p.funcoes.join(', '),
    p.situacao !== 'Ativo' && p.situacao,
    p.telefoneFinal && `final ${p.telefoneFinal}`,
    emGrupos > 0 && `em ${pluralizar(emGrupos, 'grupo', 'grupos')}`,
  ]
  return (
    <div className="flex items-center gap-3 px-3 py-2">
      {aoMarcar && <CaixaDaLinha rotulo={`Selecionar ${p.nome}`} checked={!!marcada} aoMudar={aoMarcar} />}
      <div className="min-w-0 flex-1">
        <p className="flex flex-wrap items-center gap-x-2 text-sm font-medium text-slate-900">
          {p.nome}
          {sair && <Selo tom="atencao">Pediu para sair (SAIR)</Selo>}
        </p>
        <p className="text-xs text-slate-600">{detalhes.filter(Boolean).join(' · ')}</p>
        {desligado && <p className="text-xs text-amber-800">{desligado}</p>}
      </div>
      <Botao
        variante="secundario"
        title={acao.tipo === 'comecar' ? 'Começar conversa' : (desligado ?? undefined)}
        disabled={!!desligado}
        onClick={() => (acao.tipo === 'abrir' ? aoAbrir(acao.conversaId) : aoComecar())}
      >
        Conversar
      </Botao>
    </div>
  )
}
