/*
 * Carries out one action on a maintenance record: sending it to the workshop, closing it,
 * cancelling a warning or correcting a closed one. The status decides which actions are offered,
 * and the dialog shows the fields of the chosen one. The actions share a single form state; on
 * confirming, fazer asks the entry for the current action for its error, patch and success
 * sentence, then either stops or writes. Failures are thrown, and the window shows their message.
 */
import type { CamposDe } from '@nuvem/comum/colecoes'
import { useState } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { updateItem } from '@/data/gravacao/itens'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { fraseDaFalha } from '../falhas'
import { comMilhares } from '../regras/valores'
import type { ManutencaoFrota, PessoaDaFrota } from '../tipos'
import { AvariasConsertadas, ConsertadasPorEngano } from './AvariasConsertadas'
import {
  cancelamentoDoAviso,
  conclusaoDaManutencao,
  erroDoCancelamento,
  feitoDaBaixa,
  idaParaAOficina,
  oQueSePagou,
  validarConclusaoDaManutencao,
} from './manutencao'

/**
 * The labels serve the menu, the window title and the main button. The keys define
 * AcaoDaManutencao, so a new one does not compile until feitos has an entry for it.
 */
export const ACOES_DA_MANUTENCAO = {
  oficina: 'Mandar para a oficina',
  baixa: 'Dar baixa na manutenção',
  cancelar: 'O aviso não procede',
  valor: 'Corrigir o valor',
} as const
export type AcaoDaManutencao = keyof typeof ACOES_DA_MANUTENCAO

/** O que se pode fazer com o registro, na ordem em que se oferece. */
export function acoesDaManutencao({ status }: Pick<ManutencaoFrota, 'status'>): AcaoDaManutencao[] {
  // A warning may go straight to closing without passing through the workshop. A cancelled record
  // gets an empty list, so nothing more can be done with it from the menu.
  if (status === 'aviso') return ['oficina', 'baixa', 'cancelar']
  if (status === 'aberta') return ['baixa']
  return status === 'concluida' ? ['valor'] : []
}

interface Props {
  acao: AcaoDaManutencao
  manutencao: ManutencaoFrota
  /** As que estão abertas agora, entre outras: o carro pode ter mais do que esta. */
  todas: readonly ManutencaoFrota[]
  autor: PessoaDaFrota
  aoFechar: () => void
}

export function DialogoDaManutencao({ acao, manutencao, todas, autor, aoFechar }: Props) {
  const { id, veiculoId, placa, categoriaNome, descricao, km, abertaEm } = manutencao
  // A snapshot from the moment of opening: the state has no setter, so a newer manutencao arriving
  // through the props does not change it. It seeds the form and later serves as the "before" side
  // of a correction. kmSaida and motivo start blank instead of coming from the record.
  const [aoAbrir] = useState(() => ({
    oficina: manutencao.oficina,
    servico: manutencao.servico,
    custoCentavos: manutencao.custoCentavos,
    kmSaida: null as number | null,
    motivo: '',
    partes: manutencao.partes,
  }))
  const [form, setForm] = useState(aoAbrir)
  const mudar = (mudanca: Partial<typeof form>) => setForm(atual => ({ ...atual, ...mudanca }))
  // Functions rather than ready values, so validation, clock and patch are worked out on
  // confirming, and for the chosen action alone. They are rebuilt on each render and therefore see
  // the current form.
  const feitos: Record<
    AcaoDaManutencao,
    () => { erro: string | null; patch: CamposDe<'frota_manutencoes'>; feito: string }
  > = {
    // Uses the same validation as closing, but passes no agoraIso. The patch is limited to
    // oQueSePagou and the parts, without going through conclusaoDaManutencao again.
    valor: () => ({
      erro: validarConclusaoDaManutencao(form, km, { entradaEm: abertaEm })[0] ?? null,
      patch: { ...oQueSePagou(form), partes: form.partes },
      feito: 'Manutenção corrigida.',
    }),
    // Nothing is required here: the workshop name may stay blank.
    oficina: () => ({
      erro: null,
      patch: idaParaAOficina(form.oficina, autor, agoraEmISO()),
      feito: 'Carro em manutenção — bloqueado para retirada até a baixa.',
    }),
    // The repaired parts travel in the same patch as the closing, so one write records both. When
    // validation finds several errors, the first is shown.
    baixa: () => ({
      erro: validarConclusaoDaManutencao(form, km, { entradaEm: abertaEm, agoraIso: agoraEmISO() })[0] ?? null,
      patch: { ...conclusaoDaManutencao(form, autor, agoraEmISO()), partes: form.partes },
      feito: feitoDaBaixa(manutencao, todas),
    }),
    cancelar: () => ({
      erro: erroDoCancelamento(form.motivo),
      patch: cancelamentoDoAviso(form.motivo),
      feito: 'Aviso cancelado.',
    }),
  }

  async function fazer(): Promise<string> {
    // Called once per confirmation, so error, patch and sentence come from the same form values. A
    // validation error is thrown before any write starts.
    const { erro, patch, feito } = feitos[acao]()
    if (erro) throw new Error(erro)
    // A correction sends the values from opening next to the new ones, both in the same shape; the
    // other actions send the patch alone.
    const gravacao =
      acao === 'valor'
        ? gravarEdicao('frota_manutencoes', id, { ...oQueSePagou(aoAbrir), partes: aoAbrir.partes }, patch)
        : updateItem('frota_manutencoes', id, patch)
    // The window displays `message` as it comes, so a write failure is turned into a user sentence
    // here. Without this, the raw error text would appear.
    await gravacao.catch((falha: unknown) => {
      throw new Error(fraseDaFalha('Não consegui gravar')(falha))
    })
    return feito
  }

  return (
    <JanelaDeAcao
      title={`${ACOES_DA_MANUTENCAO[acao]} · ${placa}`}
      principal={{
        rotulo: ACOES_DA_MANUTENCAO[acao],
        fazendo: 'Gravando…',
        oQueSeFazia: 'gravar a manutenção',
        fazer,
      }}
      sair="Voltar"
      fraseDoErro={erro => (erro as Error).message}
      aoFechar={aoFechar}
    >
      <p>
        <b>{categoriaNome}</b>
        {descricao && ` — ${descricao}`}
      </p>
      {acao === 'oficina' && <Aviso>O carro fica bloqueado para retirada até você dar a baixa.</Aviso>}
      {acao !== 'cancelar' && (
        <CampoForm label="Oficina">
          <CampoTexto
            maxLength={120}
            placeholder="Nome da oficina"
            value={form.oficina}
            aoMudar={oficina => mudar({ oficina })}
          />
        </CampoForm>
      )}
      {(acao === 'baixa' || acao === 'valor') && (
        <>
          <CampoForm label="O que foi feito" required>
            <CaixaDeTexto
              maxLength={1000}
              placeholder="Ex.: troca das pastilhas e do disco dianteiro"
              value={form.servico}
              aoMudar={servico => mudar({ servico })}
            />
          </CampoForm>
          <CampoForm
            label="Valor (opcional)"
            hint={form.custoCentavos === null ? 'em branco = não lançado' : undefined}
          >
            <CampoDinheiro
              valueCents={form.custoCentavos}
              aoMudar={custoCentavos => mudar({ custoCentavos })}
              aoApagar={() => mudar({ custoCentavos: null })}
            />
          </CampoForm>
        </>
      )}
      {acao === 'baixa' && (
        <>
          <CampoForm label="Km na saída">
            <CampoTexto
              inputMode="numeric"
              value={form.kmSaida === null ? '' : comMilhares(form.kmSaida)}
              aoMudar={texto => {
                // "123.456" becomes 123456, while "12.345.678" is cut to its first seven digits,
                // 1234567. With no digits left the value is null, meaning not informed, which is
                // different from 0.
                const digitos = texto.replace(/\D/g, '').slice(0, 7)
                mudar({ kmSaida: digitos ? Number(digitos) : null })
              }}
            />
          </CampoForm>
          <AvariasConsertadas veiculoId={veiculoId} partes={form.partes} aoMudar={partes => mudar({ partes })} />
        </>
      )}
      {acao === 'valor' && (
        <ConsertadasPorEngano
          daBaixa={manutencao.partes}
          marcadas={form.partes}
          aoMudar={partes => mudar({ partes })}
        />
      )}
      {acao === 'cancelar' && (
        <CampoForm label="Por que não procede?" required>
          <CaixaDeTexto
            maxLength={500}
            placeholder="Ex.: conferido na base, o pneu estava só baixo e foi calibrado"
            value={form.motivo}
            aoMudar={motivo => mudar({ motivo })}
          />
        </CampoForm>
      )}
    </JanelaDeAcao>
  )
}
