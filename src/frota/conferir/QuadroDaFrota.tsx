/*
 * Shows the present state of the fleet as a grid of cards, one per car, with its situation,
 * maintenance, monthly inspection and the actions this person can take. The parent supplies the
 * cars already placed in `quadro` and owns which one is selected; the only local state is whether
 * the full list is shown. Each card combines the car's place on the board with the rules from
 * `regras/frota` to choose its seals and links.
 */
import { useState } from 'react'
import { emLista, juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { DesenhoDoVeiculo, type MarcaDaFrota } from '../desenho/ilustracao/DesenhoDoVeiculo'
import { estadoDoVeiculo, momentoCurto, podeRegistrarVistoria, quemFazAMensal, situacaoDaMensal } from '../regras/frota'
import { enderecoDaFicha } from '../relatorios/enderecoDaFicha'
import type { ConfigDaFrota, Veiculo, Vistoria } from '../tipos'
import { enderecoDaVistoriaDoCarro } from '../vistoriar/endereco'
import { type CarroNoQuadro, contagemDoQuadro } from './quadro'
import { TONS_DO_QUADRO } from './tons'

interface Props {
  marca: MarcaDaFrota
  quadro: readonly CarroNoQuadro[]
  euUid: string
  hoje: string
  config: ConfigDaFrota
  /** Para que saiu cada carro que está na rua. */
  finalidadeDe: (veiculo: Veiculo) => string
  /** Quem pode confirmar esta devolução a abre daqui. */
  aoDarBaixa: (devolucao: Vistoria) => void
  /** Quem cuida da frota abre a ficha de cada carro. */
  comFicha: boolean
  /**
   * Id of the selected car, or an empty string for none. Pressing the selected card sends the
   * empty string back through `aoAbrir`.
   */
  aberto: string
  aoAbrir: (veiculoId: string) => void
}

/**
 * The first matching case wins. A car in use names who has it; then a return awaiting sign-off is
 * reported, even for a car placed as "inativo"; only then come out of use, allocated to a post,
 * and available.
 */
function situacaoDoCarro({ veiculo, lugar, devolucao }: CarroNoQuadro): string {
  const estado = estadoDoVeiculo(veiculo)
  if (estado.estado === 'em-uso')
    return `Em uso com ${estado.comNome || 'outra pessoa'} · ${momentoCurto(estado.desde)}`
  if (devolucao) return `Devolvido por ${devolucao.motoristaNome || 'outra pessoa'}, aguardando baixa`
  if (lugar === 'inativo') return 'Fora de uso'
  return veiculo.alocacao?.postoNome ? `Alocado em ${veiculo.alocacao.postoNome}` : 'Disponível'
}

function Carro({
  carro,
  marca,
  euUid,
  hoje,
  config,
  finalidadeDe,
  aoDarBaixa,
  comFicha,
  aberto,
  aoAbrir,
}: Omit<Props, 'quadro'> & { carro: CarroNoQuadro }) {
  // `devolucao`, when present, is the return that brings up the "Ver a devolução" button and is
  // handed to `aoDarBaixa`.
  const { veiculo, lugar, devolucao } = carro
  // Open maintenance outranks warnings: with `abertas` at 1 and `avisos` at 2, just "Em
  // manutenção" appears. It also replaces the situation seal of a car placed as available, but not
  // that of one in use.
  const { id, placa, modelo, manutencao } = veiculo
  const naRua = lugar === 'em-uso'
  // The next inspection the car can have: a return if it is out, a departure otherwise. The same
  // value feeds the permission check and the link, so both speak of the same act.
  const tipo = naRua ? 'Devolução' : 'Retirada'
  // The car counts as mine when its last inspection was registered under my uid. A car that is out
  // offers "Devolver" just to that person, and `podeRegistrarVistoria` must still agree.
  const comigo = naRua && veiculo.ultimaVistoria?.motoristaUid === euUid
  // Late, due today and due soon bring up a seal; other states show nothing about the monthly
  // inspection.
  const daMensal = situacaoDaMensal(veiculo, hoje, config.mensal)
  const fazAMensal = quemFazAMensal(veiculo, config)
  // False for a car that is not out, so `finalidadeDe` is not called for it and no purpose line is
  // drawn.
  const finalidade = naRua && finalidadeDe(veiculo)
  return (
    <li
      className={juntarClasses(
        'cartao flex min-w-0 flex-col items-start gap-1.5 p-3 text-sm',
        aberto === id && 'border-marca-500 bg-marca-50',
      )}
    >
      <button
        type="button"
        aria-expanded={aberto === id}
        onClick={() => aoAbrir(aberto === id ? '' : id)}
        className="alvo -m-1 flex w-[calc(100%+0.5rem)] min-w-0 items-baseline gap-2 rounded p-1 text-left hover:bg-slate-50"
      >
        <b className="font-semibold text-slate-900">{placa || 'Sem placa'}</b>
        <span className="min-w-0 flex-1 truncate text-slate-600">{modelo}</span>
        <DesenhoDoVeiculo veiculo={veiculo} marca={marca} miniatura className="w-16 shrink-0 self-center" />
      </button>
      {/* O que está na oficina não está disponível. */}
      {!(lugar === 'disponivel' && manutencao.abertas > 0) && (
        <Selo tom={TONS_DO_QUADRO[lugar]} quebra>
          {situacaoDoCarro(carro)}
        </Selo>
      )}
      {finalidade && <p className="text-xs text-slate-600">{finalidade}</p>}
      {manutencao.abertas > 0 && <Selo tom="grave">Em manutenção</Selo>}
      {manutencao.abertas === 0 && manutencao.avisos > 0 && <Selo tom="atencao">Defeito avisado</Selo>}
      {['atrasada', 'vence-hoje', 'vence-logo'].includes(daMensal.estado) && (
        <>
          <Selo tom={daMensal.estado === 'atrasada' ? 'grave' : 'atencao'} title={daMensal.texto}>
            {daMensal.curto}
          </Selo>
          {fazAMensal.uids.includes(euUid) ? (
            <LinkDeRota to={enderecoDaVistoriaDoCarro(id, 'Mensal')}>Fazer a vistoria mensal</LinkDeRota>
          ) : (
            fazAMensal.nomes.length > 0 && (
              <p className="text-xs text-slate-600">Quem faz: {emLista(fazAMensal.nomes)}</p>
            )
          )}
        </>
      )}
      <div className="mt-auto flex flex-wrap items-center gap-x-3 gap-y-1 pt-1">
        {devolucao && (
          <Botao variante="secundario" onClick={() => aoDarBaixa(devolucao)}>
            Ver a devolução
          </Botao>
        )}
        {(comigo || !naRua) && podeRegistrarVistoria(tipo, veiculo, euUid).ok && (
          <LinkDeRota to={enderecoDaVistoriaDoCarro(id, tipo)}>{naRua ? 'Devolver' : 'Retirar'}</LinkDeRota>
        )}
        {comFicha && <LinkDeRota to={enderecoDaFicha(id)}>Ficha</LinkDeRota>}
      </div>
    </li>
  )
}

/** Uma frota grande empurraria os usos para longe: o resto dela vem a pedido. */
const A_VISTA = 8

/**
 * Cuts the grid to the first cars while the count above it still covers the whole board. With 11
 * cars, 8 are shown and the button offers "Mostrar os 11 carros"; with 8 or fewer there is no
 * button.
 */
export function QuadroDaFrota({ quadro, ...resto }: Props) {
  const [inteiro, setInteiro] = useState(false)
  // Must stay below the state hook, since React needs the same hooks to run on each render,
  // including when the board goes from empty to filled.
  if (!quadro.length) return null
  return (
    <section className="flex flex-col gap-3">
      <div className="flex flex-wrap items-baseline gap-x-3">
        <h3 className="text-sm font-semibold text-slate-900">
          Situação da frota agora{' '}
          <span className="font-normal text-slate-600">— toque no carro para ver o histórico</span>
        </h3>
        <p className="text-sm text-slate-600 tabular-nums">{contagemDoQuadro(quadro).join(' · ')}</p>
      </div>
      <ul data-lista className="grid grid-cols-[repeat(auto-fill,minmax(min(100%,15rem),1fr))] gap-2.5">
        {(inteiro ? quadro : quadro.slice(0, A_VISTA)).map(carro => (
          <Carro key={carro.veiculo.id} carro={carro} {...resto} />
        ))}
      </ul>
      {quadro.length > A_VISTA && (
        <Botao variante="secundario" className="self-start" onClick={() => setInteiro(!inteiro)}>
          {inteiro ? 'Mostrar menos' : `Mostrar os ${quadro.length} carros`}
        </Botao>
      )}
    </section>
  )
}
