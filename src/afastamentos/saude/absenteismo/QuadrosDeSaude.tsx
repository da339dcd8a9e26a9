/*
 * Draws two cards about the medical certificates named in grupoIds: how many fall in each CID-10
 * chapter and which professionals signed the most. One read of the health collection feeds both
 * counts, while the CID table comes from a separate hook. A failed or pending collection read
 * replaces both cards; trouble with the CID table touches only the chapter card.
 */
import { COLECAO_SAUDE_DAS_AUSENCIAS } from '@/afastamentos/atestado'
import type { SaudeDaAusencia } from '@/afastamentos/tipos'
import { useCollection } from '@/data/leituras/ganchos'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { type LinhaDeBarra, ListaDeBarras } from '@/data/ui/graficos/barras'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { capituloDoCid } from '../cid/cid10'
import { useTabelaCid10 } from '../cid/useTabelaCid10'
import { atestadosPorCapitulo, atestadosPorProfissional } from './recortesDeSaude'

const PROFISSIONAIS_A_VISTA = 10

const Barras = ({ linhas, vazio }: { linhas: readonly LinhaDeBarra[]; vazio: string }) =>
  linhas.length ? <ListaDeBarras linhas={linhas} formatar={String} /> : <MensagemVazia message={vazio} />

/** Só para quem lê o CID e o profissional. */
export function QuadrosDeSaude({ grupoIds }: { grupoIds: ReadonlySet<string> }) {
  const { data, carregando, erro: falha } = useCollection<SaudeDaAusencia & { id: string }>(COLECAO_SAUDE_DAS_AUSENCIAS)
  const { tabela, erro } = useTabelaCid10()
  // Tested before carregando, so a failed read shows its message whatever the loading flag says.
  if (falha) return <ErroComTentar mensagem={mensagemDeErro(falha, 'ler o CID e o profissional dos atestados')} />
  if (carregando) return <Esqueleto linhas={4} />
  // Stays falsy until the table arrives, which leaves the card to its error text or its skeleton
  // instead of a chart.
  const capitulos = tabela && atestadosPorCapitulo(data, grupoIds, cid => capituloDoCid(tabela, cid))
  // The list comes sorted by quantity, highest first, so the cut keeps the busiest ten; a tie at
  // the edge is settled by name.
  const profissionais = atestadosPorProfissional(data, grupoIds).slice(0, PROFISSIONAIS_A_VISTA)
  return (
    <>
      <Cartao>
        <CartaoTitulo>Atestados por capítulo da CID-10</CartaoTitulo>
        {erro && <MensagemVazia message={`${comInicialMaiuscula(erro)}: sem ela não dá para separar por capítulo.`} />}
        {!erro && !tabela && <Esqueleto linhas={4} />}
        {capitulos && (
          <Barras
            linhas={capitulos.map(({ capitulo, quantidade }) => ({ rotulo: capitulo, valor: quantidade }))}
            vazio="Nenhum atestado no período."
          />
        )}
      </Cartao>
      <Cartao>
        <CartaoTitulo>Profissionais com mais atestados</CartaoTitulo>
        <Barras
          linhas={profissionais.map(({ chave, nome, quantidade }) => ({
            rotulo: nome === chave ? chave : `${nome} — ${chave}`,
            valor: quantidade,
          }))}
          vazio="Nenhum atestado do período diz quem o assinou."
        />
      </Cartao>
    </>
  )
}
