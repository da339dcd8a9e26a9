/*
 * Edits the openings of an event: role, how many people, amounts, variation and who has a reserved
 * place. The rows belong to the caller; a change copies the list, replaces one position and sends
 * the whole list up. Reservations are edited by an inner component that hands its list to the row,
 * which passes it on by the same path.
 */
import type { Prestador } from '@/cadastro/prestador'
import { primeiroInteiro } from '@/data/texto/basico'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoAdicionar, BotaoRemover, CartaoDeLinha } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { SeletorPessoa } from '@/data/ui/pessoas/SeletorPessoa'
import { valor } from '../noite/valores'
import { serveNaFuncao } from '../prestadores/funcoesDaFicha'
import type { DinheiroDaVaga, Vaga } from '../tipos'
import { vagaVazia } from './formularioDoEvento'

/**
 * Pairs a money field with its label. The row draws its amount boxes from this table and writes
 * back to the field of the same name, so a new pair is enough to add a box.
 */
const VALORES: readonly [keyof DinheiroDaVaga, string][] = [
  ['diariaCentavos', 'Paga'],
  ['cobradoCentavos', 'Cobra'],
  ['refeicaoCentavos', 'Refeição'],
  ['comissaoCentavos', 'Comissão'],
]

interface Props {
  vagas: readonly Vaga[]
  funcoes: readonly string[]
  prestadores: readonly Prestador[]
  /**
   * False and null are accepted so the caller can pass the result of a condition directly.
   */
  erro?: string | false | null
  aoMudar: (vagas: Vaga[]) => void
}

interface PropsDaReserva {
  vaga: Vaga
  prestadores: readonly Prestador[]
  /**
   * Hands over the full new list, which may be empty but is not undefined, even when the opening
   * had no reservations yet.
   */
  aoMudar: (reservadaPara: NonNullable<Vaga['reservadaPara']>) => void
}

/** Quem tem lugar certo nesta linha: entra na equipe já confirmado. */
function Reservas({ vaga, prestadores, aoMudar }: PropsDaReserva) {
  const reservadas = vaga.reservadaPara ?? []
  // A set of the people already reserved, so that nobody can be picked twice for the same opening.
  const ja = new Set(reservadas.map(r => r.prestadorId))
  // Offers active people who fit the role and aren't on the list yet. The picker itself shows
  // while there is room: with 2 places and 1 reservation it appears, and with 2 reservations it
  // goes away. Its key is the number of reservations, so it starts afresh after a choice.
  const podem = prestadores.filter(p => p.status === 'Ativo' && !ja.has(p.id) && serveNaFuncao(p, vaga.funcao))
  return (
    <GrupoForm label="Reservada para" className={CAMPO_INTEIRO}>
      <div className="flex flex-wrap items-center gap-2">
        {reservadas.map(({ prestadorId, nome }) => (
          <span key={prestadorId} className="inline-flex items-center rounded-md bg-slate-100 pl-2 text-sm">
            {nome}
            <BotaoRemover
              rotulo="tirar"
              aria-label={`Tirar a reserva de ${nome}`}
              onClick={() => aoMudar(reservadas.filter(r => r.prestadorId !== prestadorId))}
            />
          </span>
        ))}
        {reservadas.length < valor(vaga.quantidade) && (
          <SeletorPessoa
            key={reservadas.length}
            className="min-w-56"
            valor=""
            opcoes={podem.map(({ id, nome }) => ({ id, nome }))}
            aoMudar={id => {
              // The picker gives back an id, and the name is looked up because the reservation
              // stores both. An id outside the offered list is ignored.
              const pessoa = podem.find(p => p.id === id)
              if (pessoa) aoMudar([...reservadas, { prestadorId: id, nome: pessoa.nome }])
            }}
            rotulo={`Reservar vaga de ${vaga.funcao}`}
            semNinguem="Ninguém para escolher."
            placeholder="Reservar para…"
          />
        )}
      </div>
    </GrupoForm>
  )
}

export function VagasDoEvento({ vagas, funcoes, prestadores, erro, aoMudar }: Props) {
  return (
    <GrupoForm label="As vagas deste evento" error={erro}>
      <div className="flex flex-col gap-3">
        {vagas.map((vaga, i) => {
          // Replaces row i and keeps its other fields. The amounts, the role and the reservations
          // all go through here, so a change in one leaves the rest of the row as it was.
          const mudar = (mudanca: Partial<Vaga>) => aoMudar(vagas.with(i, { ...vaga, ...mudanca }))
          // Role and variation joined when present, as in Vigilante · Noite; with neither, the
          // third row is called Vaga 3. The remove button reuses this title in its label. Removing
          // the last remaining row puts a blank one in its place, so the person still has a row to
          // fill. The role list also includes the row's current role, which keeps it selectable
          // when it is no longer among the configured ones.
          const titulo = [vaga.funcao, vaga.rotulo].filter(Boolean).join(' · ') || `Vaga ${i + 1}`
          return (
            <CartaoDeLinha
              key={i}
              titulo={titulo}
              acoes={
                <BotaoRemover
                  aria-label={`Remover a vaga: ${titulo}`}
                  onClick={() => aoMudar(vagas.length > 1 ? vagas.toSpliced(i, 1) : [vagaVazia()])}
                />
              }
            >
              <GradeDoFormulario minimo="8rem">
                <CampoForm label="Função">
                  <Selecao
                    value={vaga.funcao}
                    vazio="Escolha…"
                    opcoes={[...new Set([...funcoes, vaga.funcao])].filter(Boolean)}
                    aoEscolher={funcao => mudar({ funcao })}
                  />
                </CampoForm>
                <CampoForm label="Quantas">
                  <CampoTexto
                    inputMode="numeric"
                    maxLength={3}
                    value={vaga.quantidade || ''}
                    aoMudar={texto => mudar({ quantidade: Number(primeiroInteiro(texto)) })}
                  />
                </CampoForm>
                {VALORES.map(([campo, rotulo]) => (
                  <CampoForm key={campo} label={rotulo}>
                    <CampoDinheiro valueCents={vaga[campo]} aoMudar={centavos => mudar({ [campo]: centavos })} />
                  </CampoForm>
                ))}
                <CampoForm label="Variação">
                  <CampoTexto maxLength={60} value={vaga.rotulo ?? ''} aoMudar={rotulo => mudar({ rotulo })} />
                </CampoForm>
                {vaga.funcao && valor(vaga.quantidade) > 0 && (
                  <Reservas vaga={vaga} prestadores={prestadores} aoMudar={reservadaPara => mudar({ reservadaPara })} />
                )}
              </GradeDoFormulario>
            </CartaoDeLinha>
          )
        })}
        <BotaoAdicionar onClick={() => aoMudar([...vagas, vagaVazia()])}>Vaga</BotaoAdicionar>
      </div>
    </GrupoForm>
  )
}
