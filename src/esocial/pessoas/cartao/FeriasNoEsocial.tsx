/*
 * Lists one person's vacations, newest first, and offers each for sending to the eSocial. The
 * collection read ends in an error notice, a skeleton or the list, and every row hands its
 * vacation id and a confirmation text to EventoOuPedido, which chooses between an existing event
 * and the button that requests one.
 */
import { onde } from '@nuvem/cliente/banco'
import { diaBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { PropsDaAba } from '../../central/useCentral'
import type { PropsDaPessoa } from '../usePessoaNoEsocial'
import { EventoOuPedido, LISTA, Linha } from './LinhaDoAfastamento'

export function FeriasNoEsocial(props: PropsDaPessoa & PropsDaAba) {
  const { id, nome } = props.pessoa.ficha
  const { data, carregando, erro } = useCollection('ferias', onde('funcionarioId', '==', id))
  if (erro) return <Aviso>{mensagemDeErro(erro, 'ler as férias desta pessoa')}</Aviso>
  if (carregando) return <Esqueleto linhas={2} />
  // Cancelled vacations go first, so a person with only those gets the empty message. filter
  // returns a new array, so the in-place sort leaves the hook's data alone.
  const ferias = data.filter(({ status }) => status !== 'Cancelada').sort((a, b) => b.inicio.localeCompare(a.inicio))
  if (!ferias.length)
    return <p className="text-sm text-slate-600">Nenhumas férias lançadas. Lance-as na ficha, aba Férias.</p>
  return (
    <ul className={LISTA}>
      {ferias.map(({ id, inicio, fim }) => {
        const dias = `de ${diaBr(inicio)} a ${diaBr(fim)}`
        const texto = `Nascem as férias de ${nome} ${dias}, como rascunho na Central. Elas só vão ao governo depois de aprovadas.`
        return (
          <Linha key={id} acoes={<EventoOuPedido {...props} tipo="ferias" id={id} texto={texto} />}>
            Férias {dias}
          </Linha>
        )
      })}
    </ul>
  )
}
