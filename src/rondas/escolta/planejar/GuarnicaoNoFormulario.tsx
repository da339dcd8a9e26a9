/*
 * Edits the vehicles of the mission and, in each, the people with their role, weapon and vest. The
 * parent owns the list: every change builds a new array and hands it to aoMudar. The options for
 * people and equipment are computed from the records, the day and what is already occupied. What
 * has already been chosen stays in the options even when it could no longer be picked, so a select
 * does not lose its current value.
 */
import { useMemo } from 'react'
import { compararTexto } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { BotaoAdicionar, BotaoRemover, CartaoDeLinha } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { SEM_CADASTRO } from '@/data/ui/formulario/semCadastro'
import { opcoesDosCarros } from '@/frota/regras/veiculo'
import { CATEGORIA_DA_ARMA, CATEGORIA_DO_COLETE } from '../bemDaEscolta'
import { type MembroDaViatura, type ViaturaNoFormulario, viaturaVazia } from '../formularioDaEscolta'
import { situacaoDoTripulante } from '../situacaoDoTripulante'
import type { LiberacaoDaEscolta } from '../tipos'
import type { CadastrosDaEscolta } from '../useCadastrosDaEscolta'
import { ROTULOS_DO_PAPEL } from '../vocabulario'
import { rotuloDoBem } from './rotuloDoBem'

interface Props {
  viaturas: readonly ViaturaNoFormulario[]
  cadastros: CadastrosDaEscolta
  /**
   * Releases already granted on the mission; they feed the assessment of each person.
   */
  liberacoes: readonly LiberacaoDaEscolta[]
  /**
   * Shown on the first vehicle's card only, as it concerns the list as a whole.
   */
  erro: string | false | null | undefined
  aoMudar: (viaturas: ViaturaNoFormulario[]) => void
}

/** Quem pode ir vem primeiro; quem a lei trava fica à vista, com o motivo, e não se escolhe. */
function usePessoasParaEscolher(
  { pessoas, ocupados, dia }: CadastrosDaEscolta,
  liberacoes: Props['liberacoes'],
  naEquipe: string,
) {
  // Assessing and sorting everybody is repeated only when the records, the day, the releases or
  // the chosen ids change.
  return useMemo(() => {
    return [...pessoas]
      .filter(([id, { desligado }]) => !desligado || naEquipe.includes(id))
      .map(([id, pessoa]) => {
        // Gathers the keys of all releases granted to this person: one release with keys a and b
        // and another with c give a, b, c. Releases of other people add nothing.
        const situacao = situacaoDoTripulante(pessoa, dia, {
          liberados: liberacoes.flatMap(({ funcionarioId, chaves }) => (funcionarioId === id ? chaves : [])),
          ocupada: ocupados.pessoas.has(id),
        })
        // Entre os travados, quem usa o aplicativo de campo: é provável que se procure por ele, e se queira saber por quê.
        const ordem = situacao.travada ? (pessoa.uid ? 2 : 3) : Number(situacao.precisaLiberacao)
        // ordem puts free people at 0, those who need a release at 1, blocked people with a uid at
        // 2 and the other blocked ones at 3; names decide within a group. The spread adds the
        // motivo and travada that the options use.
        return { id, nome: pessoa.nome, ordem, ...situacao }
      })
      .toSorted((a, b) => a.ordem - b.ordem || compararTexto(a.nome, b.nome))
  }, [pessoas, ocupados, dia, liberacoes, naEquipe])
}

const rotulo = (nome: string, motivo: string): string => (motivo ? `${nome} — ${motivo}` : nome)

export function GuarnicaoNoFormulario({ viaturas, cadastros, liberacoes, erro, aoMudar }: Props) {
  const { bens, ocupados, frota, dia } = cadastros
  // Quem se desligou, ou a arma que foi para o conserto, ainda se vê em quem já estava escolhido, com o motivo.
  const escolhidos = viaturas
    .flatMap(({ membros }) =>
      membros.flatMap(({ funcionarioId, armaId, coleteId }) => [funcionarioId, armaId, coleteId]),
    )
    .join(' ')
  // The chosen ids go in as one joined string because memo dependencies are compared by identity.
  // Changing someone's role creates a new viaturas array but an equal string, so neither the
  // people nor the equipment list is rebuilt.
  const pessoas = usePessoasParaEscolher(cadastros, liberacoes, escolhidos)
  const material = useMemo(() => {
    // Picks the items of one category. An unavailable one stays only if it is already chosen; an
    // occupied one is not filtered out, and the occupation is passed on to its label.
    const de = (categoria: string) =>
      [...bens.values()]
        .filter(bem => bem.categoria === categoria && (!bem.indisponivel || escolhidos.includes(bem.id)))
        .map(bem => ({ id: bem.id, nome: rotuloDoBem(bem, dia, ocupados.bens.has(bem.id)) }))
    return { armas: de(CATEGORIA_DA_ARMA), coletes: de(CATEGORIA_DO_COLETE) }
  }, [bens, ocupados, dia, escolhidos])

  // Copies the array with only position i replaced, leaving the current props untouched. The index
  // must exist, since with throws a RangeError outside the array; here it comes from the map
  // below.
  const mudarViatura = (i: number, mudanca: Partial<ViaturaNoFormulario>) =>
    aoMudar(viaturas.with(i, { ...viaturas[i]!, ...mudanca }))

  return (
    <div className="flex flex-col gap-4">
      {viaturas.map(({ veiculoId, membros }, i) => {
        const titulo = `Viatura ${i + 1}`
        // Rebuilds from the inside out: member, member list, vehicle, vehicle list. For the second
        // person of the first vehicle, i is 0 and n is 1, and the other members and vehicles are
        // reused as they are.
        const mudarMembro = (n: number, mudanca: Partial<MembroDaViatura>) =>
          mudarViatura(i, { membros: membros.with(n, { ...membros[n]!, ...mudanca }) })
        // The remove button needs more than one vehicle, so the last one cannot be taken out here.
        // An inactive vehicle is offered only on the card that already has it, and a blocked
        // person is disabled except in the seat they already hold. "Outra viatura" passes true to
        // viaturaVazia only when the list is empty.
        return (
          <CartaoDeLinha
            key={i}
            titulo={titulo}
            acoes={
              viaturas.length > 1 && (
                <BotaoRemover aria-label={`Remover ${titulo}`} onClick={() => aoMudar(viaturas.toSpliced(i, 1))} />
              )
            }
          >
            <CampoForm label="Veículo" error={i === 0 && erro}>
              <Selecao
                value={veiculoId}
                vazio="Escolha a viatura"
                semOpcoes={SEM_CADASTRO.carro}
                opcoes={opcoesDosCarros(frota.filter(({ id, situacao }) => situacao !== 'inativo' || id === veiculoId))}
                aoEscolher={novo => mudarViatura(i, { veiculoId: novo })}
              />
            </CampoForm>
            {membros.map((membro, n) => (
              <fieldset key={n} className="border-t border-slate-200 pt-3">
                <legend className="sr-only">{`${titulo}, pessoa ${n + 1}`}</legend>
                <GradeDoFormulario minimo={LARGURA_ESTREITA}>
                  <CampoForm label="Pessoa" className={CAMPO_INTEIRO}>
                    <Selecao
                      quebrar
                      value={membro.funcionarioId}
                      semOpcoes={SEM_CADASTRO.colaborador}
                      onChange={({ target }) => mudarMembro(n, { funcionarioId: target.value })}
                    >
                      <option value="">Vaga livre</option>
                      {pessoas.map(({ id, nome, motivo, travada }) => (
                        <option key={id} value={id} disabled={travada && id !== membro.funcionarioId}>
                          {rotulo(nome, motivo)}
                        </option>
                      ))}
                    </Selecao>
                  </CampoForm>
                  <CampoForm label="Função">
                    <Selecao
                      value={membro.papel}
                      opcoes={ROTULOS_DO_PAPEL}
                      aoEscolher={papel => mudarMembro(n, { papel })}
                    />
                  </CampoForm>
                  <CampoForm label="Arma">
                    <Selecao
                      quebrar
                      value={membro.armaId}
                      vazio="Sem arma"
                      opcoes={material.armas}
                      aoEscolher={armaId => mudarMembro(n, { armaId })}
                    />
                  </CampoForm>
                  <CampoForm label="Colete">
                    <Selecao
                      quebrar
                      value={membro.coleteId}
                      vazio="Sem colete"
                      opcoes={material.coletes}
                      aoEscolher={coleteId => mudarMembro(n, { coleteId })}
                    />
                  </CampoForm>
                </GradeDoFormulario>
              </fieldset>
            ))}
          </CartaoDeLinha>
        )
      })}
      <BotaoAdicionar onClick={() => aoMudar([...viaturas, viaturaVazia(viaturas.length === 0)])}>
        Outra viatura
      </BotaoAdicionar>
    </div>
  )
}
