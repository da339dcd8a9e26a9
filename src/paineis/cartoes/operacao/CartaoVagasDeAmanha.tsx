/*
 * Tells how many vacancies tomorrow opens with, from the summaries the server stored for that
 * date. The summaries are joined, checked against the posts this panel can see, and turned into a
 * total and a list of posts. The TV gets one number with the names of the posts, the desk gets one
 * linked line per post. The card waits for both the summaries and the base records, because the
 * cut by post depends on them.
 */
import { onde } from '@nuvem/cliente/banco'
import { CalendarPlus } from 'lucide-react'
import { somarDias } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { CartaoDeIndicador } from '@/data/ui/graficos/CartaoDeIndicador'
import { linkDoDiaNoPosto } from '@/escalas/agenda/celulas'
import { leituraDosCadastros, usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'
import { juntarResumos, resumoDasVagas, textoDaApuracao } from '../../quadro/regras/vagas'

/** O que o servidor contou na noite anterior. */
export function CartaoVagasDeAmanha() {
  const painel = usePainel()
  const { hoje, agora, modo, estilo, postos: postosAVista, postoNaEmpresa } = painel
  const amanha = somarDias(hoje, 1)
  const resumos = useColecaoConferida('escalas_resumos', onde('data', '==', amanha))
  const estado = estadoDasLeituras(resumos, leituraDosCadastros(painel))
  const aVista = mapaPorId(postosAVista ?? [])
  // Several summaries may exist for the day, so they are joined before any post is judged.
  const doDia = juntarResumos(resumos.data)
  // Um posto que já não está à vista não conta.
  const soDosSeus = (posto: { postoId: string }) => aVista.has(posto.postoId) && !!postoNaEmpresa?.(posto)
  // A single post out of view makes this false. A summary without porPosto counts as fully
  // visible, since every on an empty list is true.
  const veTodos = doDia.every(({ porPosto = [] }) => porPosto.every(soDosSeus))
  // Without a filter the server's own total stands, for example 5 even if the listed posts add up
  // to 3. With a filter only the accepted posts count: Doca with 2 and Jardim out of view gives 2.
  const { mostrar, vagas, postos, apuradoEm } = resumoDasVagas(doDia, amanha, veTodos ? undefined : soDosSeus)
  const janela = useJanelaDaLista(postos.length)
  const icone = <CalendarPlus className="text-amber-500" />
  if (estado.erro || estado.carregando)
    return <CartaoSemLeitura titulo="Vagas de amanhã" icone={icone} leitura={estado} />
  if (!mostrar) return null
  const naJanela = postos.slice(janela.inicio, janela.fim)
  // Counts what the window leaves out, so the TV text can end with the number of unnamed posts.
  const escondidos = postos.length - naJanela.length
  if (modo === 'tv')
    return (
      <CartaoDeIndicador
        valor={vagas}
        rotulo={vagas === 1 ? 'vaga aberta amanhã' : 'vagas abertas amanhã'}
        apoio={[...naJanela.map(({ nome }) => nome), escondidos > 0 && `e mais ${escondidos}`]
          .filter(Boolean)
          .join(' · ')}
        tom="atencao"
        estilo={estilo}
        icone={icone}
      />
    )
  return (
    <MolduraDoCartao
      titulo={`Amanhã abre com ${pluralizar(vagas, 'vaga', 'vagas')}`}
      icone={icone}
      tom="atencao"
      rodape={textoDaApuracao(apuradoEm, agora) ?? undefined}
      atalho={{ para: '/app/agenda-escala', texto: 'abrir a agenda de amanhã' }}
    >
      {naJanela.map(({ postoId, nome, vagos }) => (
        <LinhaDoCartao key={postoId} tom="atencao" para={linkDoDiaNoPosto(postoId, amanha)}>
          <b>{nome}</b> — <b>{vagos}</b>
          <TextoApagado>{vagos === 1 ? ' vaga' : ' vagas'}</TextoApagado>
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
