/*
 * Gathers four independent readings, environments, rollouts, alerts and WhatsApp connections, into
 * cards and a list that link to the matching sections. Only the first two hold the screen back:
 * without them there is an error or a skeleton instead of the page. The other two may arrive later
 * or fail, and their cards show '…' until then, so an unread figure is not taken for zero.
 */
import { useConexoesDosAmbientes } from '@/comunicacao/atender/conexao/useConexoesDosAmbientes'
import { agoraEmISO } from '@/data/calendario/fuso'
import { pluralizar } from '@/data/texto/basico'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { CartaoKpi } from '@/data/ui/graficos/cartoes'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useNavegar } from '@/shell/inicio/navegar'
import { resumoDaImplantacao } from '../implantacao/resumo'
import { useImplantacoes } from '../implantacao/useImplantacoes'
import { SituacaoDaPlataforma } from '../situacao/SituacaoDaPlataforma'
import { useAlertasDaPlataforma } from '../situacao/useAlertasDaPlataforma'
import { CLIENTE_ABERTO, enderecoDaSecao } from './enderecoDaSecao'
import { useAmbientes } from './useAmbientes'

/** O que pede atenção em todos os clientes; cada número leva à seção em que se resolve. */
export function VisaoGeral() {
  const navegar = useNavegar()
  const { ambientes, erro: erroDosAmbientes } = useAmbientes()
  const { implantacoes, erro: erroDasImplantacoes } = useImplantacoes()
  const { criticos, pendentes, lidos } = useAlertasDaPlataforma()
  const { mapa } = useConexoesDosAmbientes()
  const erro = erroDosAmbientes ?? erroDasImplantacoes
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os clientes')} />
  if (!ambientes || !implantacoes) return <Esqueleto linhas={6} altura="h-12" />

  // Joins each environment with its rollout by id and keeps those under way or stalled; returning
  // [] from flatMap drops the rest, including clients with no rollout. An environment without a
  // name is shown by its id. The result keeps the name order of useAmbientes, and since toSorted
  // is stable, that order survives within each half when the list below puts the stalled ones
  // first.
  const aAndar = ambientes.flatMap(({ id, nome }) => {
    const implantacao = implantacoes.get(id)
    const resumo = implantacao && resumoDaImplantacao(implantacao, agoraEmISO())
    return resumo?.situacao === 'andamento' || resumo?.situacao === 'parada'
      ? [{ id, nome: nome || id, ...resumo }]
      : []
  })
  // Stalled rollouts are also part of aAndar: with 5 in the list and 2 of them stalled, the card
  // shows 5 and its supporting text counts the 2.
  const paradas = aAndar.filter(({ situacao }) => situacao === 'parada').length
  // Returns a handler rather than navigating, so abrir('alertas') can be called while rendering.
  const abrir = (secao: string) => () => void navegar(enderecoDaSecao(secao))
  // The alerts tone goes by severity: any critical gives 'ruim', else any pending gives 'atencao',
  // and 'bom' needs a finished reading, so a zero not yet read stays 'neutro'.
  return (
    <>
      <div className="grid grid-cols-2 gap-3 xl:grid-cols-4">
        <CartaoKpi
          rotulo="Alertas"
          valor={lidos ? pendentes : '…'}
          tom={criticos ? 'ruim' : pendentes ? 'atencao' : lidos ? 'bom' : 'neutro'}
          apoio={criticos ? pluralizar(criticos, 'crítico', 'críticos') : undefined}
          aoClicar={abrir('alertas')}
        />
        <CartaoKpi rotulo="Clientes" valor={ambientes.length} aoClicar={abrir('clientes')} />
        <CartaoKpi
          rotulo="Em implantação"
          valor={aAndar.length}
          tom={paradas ? 'atencao' : 'neutro'}
          apoio={paradas ? pluralizar(paradas, 'parada', 'paradas') : undefined}
          aoClicar={abrir('implantacao')}
        />
        <CartaoKpi
          rotulo="Com WhatsApp"
          valor={mapa ? Object.values(mapa).filter(({ conectado }) => conectado).length : '…'}
          aoClicar={abrir('whatsapp')}
        />
      </div>
      <div className="grid items-start gap-4 xl:grid-cols-2">
        <Cartao>
          <CartaoTitulo>Implantações em andamento</CartaoTitulo>
          {aAndar.length === 0 && <MensagemVazia message="Nenhuma agora." />}
          <ul className="divide-y divide-slate-200 text-sm">
            {/* As paradas primeiro: são as que não andam sozinhas. */}
            {aAndar
              .toSorted((a, b) => Number(b.situacao === 'parada') - Number(a.situacao === 'parada'))
              .map(({ id, nome, pctGeral, frase }) => (
                <li key={id} className="flex items-center justify-between gap-4 py-2">
                  <LinkDeRota to={enderecoDaSecao('implantacao', { [CLIENTE_ABERTO]: id })}>{nome}</LinkDeRota>
                  <span className="text-right text-slate-600">
                    {frase} · <span className="tabular-nums">{pctGeral}%</span>
                  </span>
                </li>
              ))}
          </ul>
        </Cartao>
        <SituacaoDaPlataforma />
      </div>
    </>
  )
}
