/*
 * Draws the actions of one area as toggles: common ones become buttons here, special ones go to
 * `SeletorDeCapacidades`. Two models share the block. When the contribution has an origin, what
 * the group gives is locked and the person's own choices are added as plain booleans; otherwise
 * the state is worked out from the defaults of role and group. `areasAMostrar` picks beforehand
 * which areas get a block.
 */
import {
  type AreaDeAcoes,
  acoesDaArea,
  areaAtivaParaModulos,
  areasDasAcoes,
  ehAcaoEspecial,
  estaNasEspeciais,
} from '@/sessao/permissoes/acoes'
import { podeFazer } from '@/sessao/permissoes/decidir'
import { rotuloDoPapel } from '@/sessao/permissoes/papeis'
import type { Grupo } from '@/sessao/tipos'
import type { Acoes } from '../grupos/capacidades'
import { SeletorDeCapacidades } from '../grupos/SeletorDeCapacidades'
import { BotaoDeLigar } from '../modulos/BotaoDeLigar'
import { acaoLigada, alternarAcao } from './acoesGerais'
import type { ContribuicaoDoGrupo } from './contribuicao'

interface Props {
  area: AreaDeAcoes
  acoes: Acoes
  aoMudar: (acoes: Acoes) => void
  papel: string | null | undefined
  /** Edita-se o próprio grupo, e não uma pessoa. */
  ehGrupo?: boolean
  grupo?: Pick<Grupo, 'nome' | 'permissoes'> | null
  /** Só no modelo em que o grupo soma. */
  contribuicao?: ContribuicaoDoGrupo
}

/** As áreas que interessam a quem abre estas telas, e as que já têm algo escolhido. */
export const areasAMostrar = (telas: readonly string[], acoes: Acoes): AreaDeAcoes[] =>
  areasDasAcoes.filter(({ area }) => {
    // Tests whether the key exists, not its value: an action stored as `false` still keeps its
    // area listed when the screens that activate it are off, so the choice can be seen and
    // changed.
    const daArea = acoesDaArea(area)
    return daArea.length > 0 && (areaAtivaParaModulos(area, telas) || daArea.some(a => Object.hasOwn(acoes, a.chave)))
  })

export function BlocoDeAcoesDaArea({ area, acoes, aoMudar, papel, ehGrupo, grupo, contribuicao }: Props) {
  const daArea = acoesDaArea(area.area)
  const especiais = daArea.filter(a => ehAcaoEspecial(a.chave)).map(a => a.chave)
  const comuns = daArea.filter(a => !ehAcaoEspecial(a.chave))
  const doGrupo = grupo?.permissoes?.acoes
  // A contribution without origin counts as none, and the block falls back to the role and group
  // defaults.
  const soma = contribuicao?.origem ? contribuicao : null
  const padrao = { papel, doGrupo }
  const doPapel = `do papel ${rotuloDoPapel(papel ?? '')}`

  return (
    <section className="flex flex-col gap-2">
      <div>
        <h5 className="font-medium text-slate-900">{area.titulo}</h5>
        <p className="text-xs leading-4 text-slate-600">{area.descricao}</p>
      </div>
      {comuns.length > 0 && (
        <div className="grid gap-2 sm:grid-cols-2">
          {comuns.map(({ chave, rotulo, ajuda }) => {
            const travada = soma?.daAcao(chave) ?? false
            // True when the group frees everything and the action isn't special; the right is then
            // credited to the role, not to the group.
            const peloPapel = soma?.todasAsAcoes && !estaNasEspeciais(chave)
            // O grupo que não escolhe ações deixa o papel decidir, e nem todo papel pode.
            const negada = travada && !podeFazer(papel, chave, grupo?.permissoes)
            // In the adding model, a locked action the role may do shows as on, with its origin; a
            // locked one it may not do shows as off and held, with the reason as help. An unlocked
            // one is on only for an exact `true`, so absent and `false` look alike and a click on
            // either writes `true`.
            return (
              <BotaoDeLigar
                key={chave}
                titulo={rotulo}
                ajuda={negada ? `o papel ${rotuloDoPapel(papel ?? '')} não pode — libere no grupo` : ajuda}
                preso={negada}
                travadoPor={travada && !negada ? (peloPapel ? doPapel : soma?.origem) : undefined}
                origemInteira={peloPapel ? `${doPapel} (o grupo libera tudo)` : soma?.origem}
                ligado={travada ? !negada : soma ? acoes[chave] === true : acaoLigada(acoes, chave, padrao)}
                onClick={() =>
                  aoMudar(soma ? { ...acoes, [chave]: acoes[chave] !== true } : alternarAcao(acoes, chave, padrao))
                }
              />
            )
          })}
        </div>
      )}
      {especiais.length > 0 && (
        <SeletorDeCapacidades
          acoes={acoes}
          aoMudar={aoMudar}
          papel={papel}
          ehGrupo={ehGrupo}
          capacidades={especiais}
          valorDoGrupo={chave => doGrupo?.[chave]}
          nomeDoGrupo={grupo?.nome}
        />
      )}
    </section>
  )
}
